#pragma once
#include "common/race/race.h"
#include "platform/machine/mail.h"

/// The results by mail to everybody who is registered with an address.
namespace results {

struct ResultMail {
    platform::Mail mail; ///< the riders are in blind copy
    int riders = 0; ///< several may share an address
};

struct MailOut {
    std::vector<ResultMail> mails; ///< none when nobody has an address
    int withoutAddress = 0; ///< riders
    int race = 0; ///< of the event, whose riders alone get its page; 0 when everybody gets the same
    QString settings = {}; ///< the file that names the other recipients and the file to attach
};

/// Other recipients and the file to attach are set up in the mail folder, by the race's category. The addresses are
/// noted there too. `chosen` is the race of an event whose web page they get, 0 where it is only one.
MailOut prepareMailOut(const common::Race& race, int chosen);

struct MailOutcome {
    QString told; ///< how many riders get the results, and what has gone wrong
    bool hasProblems = false;
};
/// `open` hands a message to the mail program; it gives false when the file cannot be attached. After a Failure the
/// others go out all the same.
MailOutcome sendOut(
    const MailOut& out, const common::Race& race, const std::function<bool(const platform::Mail& mail)>& open);

}
