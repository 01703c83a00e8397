#pragma once
#include <QString>

/// The small files of the decoder link, in the folder "xipsAMB". What is missing is empty.
namespace tools {

/// "direccion_IP.txt"
struct LinkSettings {
    QString address;
    QString port;
    QString serialPort; ///< "COM3" or a device's name

    static LinkSettings read(const QString& programFolder);
    void write(const QString& programFolder) const;
};

/// "dadesCursa.txt": the race that was chosen last in the main window.
struct ChosenRace {
    QString folder;
    QString name;

    static ChosenRace read(const QString& programFolder);
};

/// "microsegons.txt": what is taken off the decoder's clock. The file is made when it is missing.
double carregaCorreccio(const QString& programFolder);
void storeCorrection(const QString& programFolder, double microseconds);

}
