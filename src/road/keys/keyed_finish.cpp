#include "road/keys/keyed_finish.h"

#include <QRegularExpression>

#include <algorithm>

namespace road {

namespace {

using Kind = Key::Kind;
using Laps = FinishForm::Laps;
using Next = KeyedFinish::Next;

/// One way to read the keys.
struct Attempt {
    std::vector<KeyedFinish> finishes;
    int slips = 0;
};
using Attempts = std::vector<Attempt>;

/// A key beside the right one was struck too: "20" for "0".
bool isMistyped(const QString& typed, const QString& meant)
{
    static const QRegularExpression besideNought("^(0[0-39]|[1-39]0)$");
    if (meant == "0")
        return besideNought.match(typed).hasMatch();
    for (qsizetype i = 0; i < typed.size(); ++i)
        if (!meant.isEmpty() && QString(typed).remove(i, 1) == meant)
            return true;
    return false;
}

class Reader {
public:
    Reader(const Keys& keys, const FinishForm& form)
        : keys_(keys)
        , form_(form)
    {
    }

    /// Those with the fewest slips.
    Attempts attempts() const
    {
        Attempts attempts = {{}};
        for (size_t key = 0; key < keys_.size(); ++key) {
            Attempts longer;
            const bool isBibAgain = isBibIn(fewestSlips(attempts), keys_[key].text);
            for (const Attempt& attempt : attempts) {
                goOn(attempt, key, longer);
                goOnWithBib(attempt, key, longer);
                beginNext(attempt, key, isBibAgain, longer);
            }
            attempts = likely(longer);
        }
        return fewestSlips(attempts);
    }

    /// The boxes go on with the bib that was keyed last, but ask for no other rider where it may be laps.
    const Attempt& latestOf(const Attempts& attempts) const
    {
        return *std::ranges::max_element(attempts, {}, [&](const Attempt& each) {
            const KeyedFinish& last = each.finishes.back();
            return std::tuple(last.next != Next::bib, last.isClear, mayComeIn(keys_[last.bib]), last.bib);
        });
    }

private:
    static Attempts fewestSlips(Attempts attempts)
    {
        const int fewest = std::ranges::min(attempts, {}, &Attempt::slips).slips;
        std::erase_if(attempts, [&](const Attempt& each) { return each.slips > fewest; });
        return attempts;
    }

    /// What else may come out best in the end; of those that go on alike, the best.
    static Attempts likely(Attempts attempts)
    {
        constexpr int mostBehind = 3;
        std::ranges::stable_sort(attempts, {}, &Attempt::slips);
        Attempts likely;
        for (const Attempt& each : attempts) {
            const auto goesOnAlike
                = [&](const Attempt& other) { return other.finishes.back() == each.finishes.back(); };
            if (each.slips <= attempts.front().slips + mostBehind && std::ranges::none_of(likely, goesOnAlike))
                likely.push_back(each);
        }
        return likely;
    }

    bool isBibIn(const Attempts& attempts, const QString& text) const
    {
        return std::ranges::any_of(attempts, [&](const Attempt& attempt) {
            return std::ranges::any_of(
                attempt.finishes, [&](const KeyedFinish& finish) { return keys_[finish.bib].text == text; });
        });
    }

    bool mayComeIn(const Key& bib) const
    {
        return bib.isChecked ? !bib.objection : bib.kind == Kind::number && form_.isOnTheRoad(bib.number());
    }

    void beginNext(Attempt attempt, size_t key, bool isBibAgain, Attempts& longer) const
    {
        const Key& bib = keys_[key];
        const bool isOpen = !attempt.finishes.empty() && !attempt.finishes.back().hasTime();
        const bool isRest = bib.kind == Kind::time || bib.kind == Kind::unreadable || bib.text.startsWith(u'0');
        if (bib.kind == Kind::enter || (isOpen && isRest && bib.kind != Kind::severalBoxes))
            return;
        if (isOpen && bib.isGlued && bib.text == keys_[attempt.finishes.back().bib].text)
            return; // nobody follows himself
        const bool isRepair = isBibAgain && attempt.slips > 0; // the official has seen that he is missing
        attempt.slips += (isOpen && isCutOff(attempt.finishes.back(), key)) - isRepair;
        KeyedFinish finish{key};
        finish.next = bib.endsWithTime() ? behindTime() : form_.hasLaps ? Next::laps : Next::time;
        finish.isClear = mayComeIn(bib);
        attempt.slips += !finish.isClear;
        attempt.finishes.push_back(finish);
        longer.push_back(attempt);
    }

    /// A slip, unless another one explains it: an unknown bib is corrected, a refused time goes unseen.
    bool isCutOff(const KeyedFinish& finish, size_t key) const
    {
        const Key& before = keys_[key - 1];
        if (keys_[key].isGlued || before.isGlued)
            return false;
        return form_.hasHundredths || (mayComeIn(keys_[finish.bib]) && before.kind != Kind::unreadable);
    }

    /// The official was asked about this bib, and did not mean it.
    bool isTakenBack(const KeyedFinish& finish) const
    {
        const auto& objection = keys_[finish.bib].objection;
        return objection && objection->isAnswered;
    }

    /// Enter was struck in the middle of a bib.
    void goOnWithBib(Attempt attempt, size_t key, Attempts& longer) const
    {
        if (attempt.finishes.empty() || attempt.finishes.back().bib + 1 != key || keys_[key].kind != Kind::number)
            return;
        KeyedFinish& finish = attempt.finishes.back();
        if (isTakenBack(finish))
            return;
        if (!form_.isOnTheRoad((keys_[finish.bib].text + keys_[key].text).toInt()))
            return;
        attempt.slips += finish.isClear;
        finish.isClear = false;
        finish.isSplit = true;
        longer.push_back(attempt);
    }

    void goOn(Attempt attempt, size_t key, Attempts& longer) const
    {
        if (attempt.finishes.empty())
            return;
        KeyedFinish& finish = attempt.finishes.back();
        const bool isEnter = keys_[key].kind == Kind::enter;
        const bool isBib = keys_[key].kind == Kind::number && !keys_[key].text.startsWith(u'0');
        if ((finish.next == Next::bib && !isEnter) || (isTakenBack(finish) && isBib)
            || (finish.next == Next::hundredths && keys_[key].kind == Kind::time))
            return;
        if (finish.next == Next::laps)
            attempt.slips += takeLaps(finish, key);
        else if (finish.next == Next::time)
            attempt.slips += takeTime(finish, key);
        else
            attempt.slips += std::exchange(finish.next, Next::bib) == Next::bib; // Enter struck once more
        longer.push_back(attempt);
    }

    // Both give how many slips that would be.
    int takeLaps(KeyedFinish& finish, size_t key) const
    {
        const Key& keyed = keys_[key];
        if (keyed.kind == Kind::time)
            return takeTimeForLaps(finish, key);
        if (keyed.kind == Kind::unreadable || keyed.kind == Kind::severalBoxes)
            return takeTime(finish, key);
        const bool wereWrong = finish.laps && isWrong(likelihoodOf(finish));
        const bool areOthers = wereWrong && !isMistyped(keys_[*finish.laps].text, keyed.text);
        finish.laps = key;
        const Laps likelihood = likelihoodOf(finish);
        if (likelihood == Laps::usual)
            finish.next = Next::time;
        return areOthers + isWrong(likelihood);
    }

    /// Without laps, or behind such as were refused.
    int takeTimeForLaps(KeyedFinish& finish, size_t key) const
    {
        finish.time = key;
        finish.next = behindTime();
        if (!finish.laps)
            return 0;
        finish.isClear = false;
        const Laps refused = likelihoodOf(finish);
        const bool isNought = isMistyped(keys_[*finish.laps].text, "0"); // which is typed most often
        return refused == Laps::ridden || (refused == Laps::impossible && !isNought);
    }

    int takeTime(KeyedFinish& finish, size_t key) const
    {
        const Key& keyed = keys_[key];
        finish.next = Next::time;
        if (keyed.kind == Kind::time || (keyed.kind == Kind::enter && keyed.acceptsTime)) {
            finish.time = key;
            finish.next = behindTime();
            return isOfGluedBib(finish, key);
        }
        if (keyed.isGlued)
            return 0;
        if (keyed.kind == Kind::number)
            return takeNumberForTime(finish, key);
        if (keyed.kind == Kind::severalBoxes && keyed.endsWithTime()) {
            finish.next = behindTime();
            finish.isClear = false;
        }
        return 1;
    }

    /// The figures behind the time before were the next bib, unless one too many is put right.
    bool isOfGluedBib(const KeyedFinish& finish, size_t time) const
    {
        if (!keys_[time - 1].isGlued || finish.bib == time - 1)
            return false;
        const QString before = keys_[time - 2].text + keys_[time - 1].text;
        return !isMistyped(QString(before).remove(u':'), QString(keys_[time].text).remove(u':'));
    }

    /// Hundredths of a time that nobody can read, or laps keyed once more.
    int takeNumberForTime(KeyedFinish& finish, size_t key) const
    {
        const int number = keys_[key].number(), laps = lapsOf(finish);
        const bool areHundredths = form_.hasHundredths && keys_[key - 1].kind == Kind::unreadable;
        if (areHundredths)
            finish.next = Next::bib;
        finish.isClear &= number == laps && !areHundredths;
        const bool areOtherLaps = form_.hasLaps && form_.lapsLost(number, keys_[finish.bib].number()) == Laps::usual;
        return areHundredths ? 0 : number == laps || areOtherLaps ? 1 : 2;
    }

    Next behindTime() const { return form_.hasHundredths ? Next::hundredths : Next::bib; }

    static bool isWrong(Laps likelihood) { return likelihood == Laps::impossible || likelihood == Laps::doubtful; }

    Laps likelihoodOf(const KeyedFinish& finish) const
    {
        const int laps = lapsOf(finish);
        const Laps likelihood = laps == 0 ? Laps::usual : form_.lapsLost(laps, keys_[finish.bib].number());
        // Nobody corrects those of a bib that was refused.
        return likelihood == Laps::ridden && !mayComeIn(keys_[finish.bib]) ? Laps::impossible : likelihood;
    }

    /// 0 for those that were proposed.
    int lapsOf(const KeyedFinish& finish) const
    {
        return finish.laps && keys_[*finish.laps].kind == Kind::number ? keys_[*finish.laps].number() : 0;
    }

    const Keys& keys_;
    const FinishForm& form_;
};

/// Whichever of the keys have said it.
bool isSameFinish(const Keys& keys, const KeyedFinish& one, const KeyedFinish& other)
{
    const auto laps = [&](const KeyedFinish& finish) { return finish.laps ? keys[*finish.laps].number() : 0; };
    return one.isClear == other.isClear && keys[one.bib].text == keys[other.bib].text && laps(one) == laps(other)
        && one.time == other.time;
}

std::vector<SplitBib> splitBibsIn(const Attempts& attempts, const Keys& keys)
{
    std::vector<SplitBib> bibs;
    for (const Attempt& each : attempts) {
        const KeyedFinish& last = each.finishes.back();
        if (!last.isSplit)
            continue;
        bibs.push_back({(keys[last.bib].text + keys[last.bib + 1].text).toInt()});
        if (last.time && keys[*last.time].kind == Kind::time)
            bibs.back().time.append(keys[*last.time].text);
    }
    return bibs;
}

/// Gathers what reaches nobody.
class Rest {
public:
    Rest(const Keys& keys, const FinishForm& form)
        : keys_(keys)
        , form_(form)
    {
    }

    /// A bib with the keys behind it, up to the `next` one if there is any.
    void add(size_t bib, const KeyedFinish* next = nullptr)
    {
        const size_t end = next ? next->bib : keys_.size();
        LeftOut out{bib};
        for (size_t i = bib; i < end; ++i) {
            const Key& key = keys_[i];
            if (isFigureTwice(i) && !out.keyed.isEmpty())
                out.keyed.last() += key.text;
            else if (i > bib && (key.kind != Kind::enter || key.text.contains(u':')))
                out.keyed.append(key.text);
            if (key.kind == Kind::enter || key.kind == Kind::number)
                continue;
            out.time = Key{key.kind, withGlued(i)}.wholeTime();
            out.isTimeDoubtful = key.kind == Kind::unreadable || withColons(key.text) != out.time;
        }
        // The bib that was keyed in place of its rest reminds the official of what he has done.
        if (next && !keys_[bib].objection && keys_[end - 1].kind != Kind::time) {
            out.keyed.append(keys_[end].text);
            out.isTimeDoubtful |= next->time && keys_[*next->time].kind == Kind::enter;
        }
        leftOut_.push_back(out);
        addNumbers(bib + 1, end);
    }
    /// What was read as laps may have been a bib.
    void addNumbers(size_t from, size_t end)
    {
        for (size_t i = from; i < end && keys_[i].kind != Kind::time; ++i)
            if (form_.isOnTheRoad(keys_[i].number()) && !isFigureTwice(i))
                addBib(i);
    }
    void addBib(size_t bib)
    {
        const auto isSame = [&](const LeftOut& each) { return keys_[each.bib].text == keys_[bib].text; };
        if (keys_[bib].kind == Kind::number && std::ranges::none_of(leftOut_, isSame))
            leftOut_.push_back({bib});
    }
    /// He has been found after all.
    void remove(size_t bib)
    {
        std::erase_if(leftOut_, [&](const LeftOut& each) { return keys_[each.bib].text == keys_[bib].text; });
    }

    const std::vector<LeftOut>& leftOut() const { return leftOut_; }

private:
    /// "02:44:053", of which `apart` has made a time and a bib.
    QString withGlued(size_t key) const
    {
        const bool goesOn = key + 1 < keys_.size() && keys_[key + 1].isGlued;
        return goesOn ? keys_[key].text + keys_[key + 1].text : keys_[key].text;
    }
    /// It may belong to the time in front of it, in which a figure was struck twice.
    bool isFigureTwice(size_t key) const
    {
        return key > 0 && keys_[key].isGlued && !timesWithFigureTwice(withGlued(key - 1).remove(u':')).isEmpty();
    }

    const Keys& keys_;
    const FinishForm& form_;
    std::vector<LeftOut> leftOut_;
};

}

Keys apart(const Key& key, const FinishForm& form)
{
    // In the box for times, which puts colons in, a figure in front may be one too many.
    static const QRegularExpression bibAndTime(R"(^([1-9]\d*)(0\d{5})$)");
    static const QRegularExpression timeAndBib(R"(^(0\d:?\d\d:?\d\d)([1-9]\d*)$)");
    if (key.kind != Kind::severalBoxes)
        return {key};
    if (const auto match = bibAndTime.match(key.text); match.hasMatch() && !form.hasLaps) {
        const Key bib = Key::read(match.captured(1)), time = Key::read(match.captured(2));
        if (time.kind == Kind::time && bib.kind == Kind::number && form.isOnTheRoad(bib.number()))
            return {bib, time};
    }
    const auto match = timeAndBib.match(key.text);
    if (key.endsWithTime() || !key.text.startsWith(u'0'))
        return {key};
    if (!isTime(match.captured(1).remove(u':')))
        return {form.hasHundredths ? key : Key{Kind::unreadable, key.text}}; // "00231403" ends with them
    Key behind = Key::read(match.captured(2));
    behind.isGlued = true;
    return {{Kind::unreadable, match.captured(1)}, behind};
}

Reading read(const Keys& keys, const FinishForm& form, bool goesOn)
{
    const Reader reader(keys, form);
    const Attempts attempts = reader.attempts();
    const std::vector<KeyedFinish>& finishes = reader.latestOf(attempts).finishes;
    const KeyedFinish& last = finishes.back();
    bool isSameBib = true, isSame = true;
    for (const Attempt& each : attempts) {
        isSameBib &= each.finishes.back().bib == last.bib;
        isSame &= isSameFinish(keys, each.finishes.back(), last);
    }
    const bool isCertain = last.time && last.isClear && isSame;
    const bool isOpen = !last.hasTime() && !keys[last.bib].objection;

    Rest rest(keys, form);
    for (size_t i = 0; i + 1 < finishes.size(); ++i)
        rest.add(finishes[i].bib, &finishes[i + 1]);
    if (goesOn && (isCertain || (isOpen && isSameBib))) {
        const bool hasLaps = last.laps && last.next != Next::laps;
        rest.addNumbers(last.bib + 1, hasLaps ? *last.laps : keys.size());
        rest.remove(last.bib);
    } else {
        rest.add(last.bib);
        for (const Attempt& each : attempts)
            rest.addBib(each.finishes.back().bib);
    }
    return {last, isCertain, isOpen, rest.leftOut(), splitBibsIn(attempts, keys)};
}

}
