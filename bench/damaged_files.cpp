// Opens small damaged files by the thousand, as the editor does, to see what they can do to it:
//
//   damaged_files KIND FOLDER FIRST LAST [here]
//
// KIND is a row of the table below. Each number from FIRST to LAST stands for one damaged file, the
// same one each time as long as the samples are the same. Those lie in FOLDER/samples/KIND, which
// the first start fills; any other sound files may join them. A file that ends the program, holds
// it up or fills the memory goes to FOLDER/found/KIND with a text that says how, and the next one
// follows. With "here" the files are opened by this process itself, for a debugger. A build with
// -fsanitize=address,undefined finds most.

#include "DamagedKind.h"
#include "rendering/KXVqrlService.h"

#include <QApplication>
#include <QDir>
#include <QElapsedTimer>
#include <QProcess>
#include <QTemporaryDir>
#include <QtEndian>

#include <iostream>
#include <random>

#include <unistd.h>

static const DamagedKind* const kinds[] = {&damagedPictures, &damagedThumbnails, &damagedExposures,
    &damagedDocuments, &damagedLooks, &damagedPacks, &damagedTables, &damagedLists};

static constexpr int mostSeconds = 20; // of work on one file, on all cores together
static constexpr int longestWait = 600; // seconds, as other programs may keep the cores busy
static constexpr int mostMegabytes = 1500;
static constexpr int filesOfProcess = 500; // a new one begins with little memory
static constexpr char openHere[] = "here";

// ---- damage

using Random = std::mt19937;

static qsizetype below(qsizetype end, Random& random)
{
    return end > 0 ? qsizetype(random() % quint64(end)) : 0;
}

// Most of what tells how to read a file stands at its start, some at its end.
static qsizetype placeIn(const QByteArray& bytes, Random& random)
{
    const qsizetype size = bytes.size(), part = std::min<qsizetype>(size, 400);
    switch (below(4, random)) {
    case 0:
        return below(size, random);
    case 1:
        return size - 1 - below(part, random);
    default:
        return below(part, random);
    }
}

static QByteArray numberBytes(quint64 number, int count, bool isBigEndian)
{
    QByteArray bytes(8, '\0');
    if (isBigEndian)
        qToBigEndian(number, bytes.data());
    else
        qToLittleEndian(number, bytes.data());
    return isBigEndian ? bytes.right(count) : bytes.left(count);
}

// Numbers at which calculations go wrong.
static quint64 oddNumber(Random& random)
{
    const quint64 power = quint64(1) << below(64, random);
    const quint64 numbers[]
        = {0, 1, power, power - 1, ~power, ~power + 1, random() % 256, random()};
    return numbers[below(std::size(numbers), random)];
}

static void writeNumber(QByteArray& bytes, Random& random)
{
    const int count = 1 << below(4, random);
    bytes.replace(placeIn(bytes, random), count,
        numberBytes(oddNumber(random), count, below(2, random) == 0));
}

// Other values for small numbers that stand in the file: sizes, counts and lengths.
static void claimSize(QByteArray& bytes, Random& random)
{
    const bool isBigEndian = below(2, random) == 0;
    const int count = 2 << below(2, random);
    const QByteArray zeros(count - 1, '\0');
    const qsizetype start = placeIn(bytes, random);
    const qsizetype zero = bytes.indexOf(zeros, start);
    if (zero >= 0 && zero + count < bytes.size())
        bytes.replace(isBigEndian ? zero : std::max<qsizetype>(zero - 1, 0), count,
            numberBytes(oddNumber(random), count, isBigEndian));
}

static void moveBlock(QByteArray& bytes, const QByteArray& other, Random& random)
{
    const qsizetype place = placeIn(bytes, random);
    const qsizetype size = 1 + below(qsizetype(1) << below(12, random), random);
    switch (below(4, random)) {
    case 0:
        bytes.remove(place, size);
        break;
    case 1:
        bytes.insert(place, bytes.mid(place, size));
        break;
    case 2:
        bytes.replace(place, size, other.mid(placeIn(other, random), size));
        break;
    default:
        bytes.truncate(below(bytes.size(), random));
    }
}

static void damage(QByteArray& bytes, const QByteArray& other, Random& random)
{
    for (int times = 1 + below(4, random); times > 0 && !bytes.isEmpty(); --times)
        switch (below(8, random)) {
        case 0:
            moveBlock(bytes, other, random);
            break;
        case 1:
        case 2:
            bytes[placeIn(bytes, random)] ^= char(1 << below(8, random));
            break;
        case 3:
        case 4:
            claimSize(bytes, random);
            break;
        default:
            writeNumber(bytes, random);
        }
}

// ---- the files

struct Samples {
    const DamagedKind* kind = nullptr;
    QDir folder;
    QStringList names;

    QString nameFor(quint32 seed) const { return names[seed % quint32(names.size())]; }
    QByteArray bytesOf(const QString& name) const;
    QByteArray damagedBytes(quint32 seed) const;
};

QByteArray Samples::bytesOf(const QString& name) const
{
    QFile file(folder.filePath(name));
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

QByteArray Samples::damagedBytes(quint32 seed) const
{
    Random random(seed);
    QByteArray bytes = bytesOf(nameFor(seed));
    if (kind->falsify && below(2, random) == 0) {
        kind->falsify(bytes, seed);
    } else {
        damage(bytes, bytesOf(names[below(names.size(), random)]), random);
        kind->mend(bytes);
    }
    return bytes;
}

static void write(const QString& path, const QByteArray& bytes)
{
    QFile file(path);
    if (!file.open(QFile::WriteOnly) || file.write(bytes) != bytes.size())
        qFatal("%s can't be written", qUtf8Printable(path));
}

static Samples samplesOf(const DamagedKind& kind, const QDir& folder)
{
    const QDir samples = folder.filePath(QString("samples/%1").arg(kind.name));
    if (!samples.exists()) {
        samples.mkpath(".");
        kind.writeSamples(samples.path());
    }
    return {&kind, samples, samples.entryList(QDir::Files, QDir::Name)};
}

// ---- the process that opens them

static int megabytesOf(const QString& process)
{
    QFile status(QString("/proc/%1/status").arg(process));
    if (status.open(QFile::ReadOnly))
        for (const QByteArray& line : status.readAll().split('\n'))
            if (line.startsWith("VmHWM:"))
                return line.simplified().split(' ')[1].toInt() / 1024;
    return 0;
}

static int secondsOfWork(qint64 process)
{
    QFile status(QString("/proc/%1/stat").arg(process));
    if (!status.open(QFile::ReadOnly))
        return 0;
    const QByteArray all = status.readAll();
    const QByteArrayList numbers = all.mid(all.lastIndexOf(')')).split(' '); // behind its name
    return int((numbers.value(12).toLong() + numbers.value(13).toLong()) / sysconf(_SC_CLK_TCK));
}

static void openFiles(const Samples& samples, quint32 first, quint32 last)
{
    const QTemporaryDir folder;
    for (quint32 seed = first; seed <= last; ++seed) {
        std::cout << seed << std::endl;
        const QString name = samples.nameFor(seed);
        const QString path = folder.filePath("damaged-" + name);
        write(path, samples.damagedBytes(seed));
        if (samples.kind->open(path, samples.folder.filePath(name)))
            std::cout << "opened" << std::endl;
        QFile::remove(path);
        if (megabytesOf("self") > mostMegabytes)
            qFatal("more than %d megabytes were in use", mostMegabytes);
    }
}

// ---- the process that watches it

class Watch {
public:
    Watch(const Samples& samples, const QDir& folder)
        : m_samples(samples)
        , m_folder(folder)
    {
        m_folder.mkpath(foundPath(""));
    }

    void openFiles(quint32 first, quint32 last);
    void printCounts() const;

private:
    struct Count {
        int tried = 0, opened = 0, troubled = 0;
    };

    QString openUntilTrouble(quint32 first, quint32 last); // empty when there was none
    void readNews(QProcess& process);
    void keepFile(const QString& trouble) const;
    QString foundPath(const QString& name) const
    {
        return m_folder.filePath(QString("found/%1/%2").arg(m_samples.kind->name, name));
    }
    Count& count() { return m_counts[QFileInfo(m_samples.nameFor(m_seed)).suffix()]; }

    const Samples& m_samples;
    const QDir m_folder;
    std::map<QString, Count> m_counts; // by the suffixes of the samples
    quint32 m_seed = 0; // of the file that was opened last
    QElapsedTimer m_sinceNews;
    int m_workBefore = 0;
    QByteArray m_messages;
};

void Watch::readNews(QProcess& process)
{
    while (process.canReadLine()) {
        const QByteArray line = process.readLine().trimmed();
        m_sinceNews.restart();
        m_workBefore = secondsOfWork(process.processId());
        if (line == "opened") {
            ++count().opened;
        } else {
            m_seed = line.toUInt();
            ++count().tried;
        }
    }
}

static QString reasonOfEnd(const QProcess& process, const QByteArray& messages)
{
    if (process.exitStatus() == QProcess::NormalExit && process.exitCode() == 0)
        return {};
    for (const QByteArray& line : messages.split('\n'))
        if (line.startsWith("SUMMARY:") || line.contains("runtime error:"))
            return line;
    return "it ends the program: " + messages.trimmed().split('\n').last();
}

QString Watch::openUntilTrouble(quint32 first, quint32 last)
{
    QProcess process;
    process.start(QCoreApplication::applicationFilePath(),
        {m_samples.kind->name, m_folder.path(), QString::number(first), QString::number(last),
            openHere});
    if (!process.waitForStarted())
        qFatal("%s", qUtf8Printable(process.errorString()));
    m_seed = first;
    m_sinceNews.start();
    m_workBefore = 0;
    QString trouble;
    while (process.state() != QProcess::NotRunning && trouble.isEmpty()) {
        process.waitForReadyRead(100);
        readNews(process);
        if (secondsOfWork(process.processId()) - m_workBefore > mostSeconds)
            trouble = "it takes too long";
        else if (m_sinceNews.hasExpired(1000 * longestWait))
            trouble = "it waits forever";
        else if (megabytesOf(QString::number(process.processId())) > mostMegabytes)
            trouble = "it fills the memory";
    }
    if (!trouble.isEmpty())
        process.kill();
    process.waitForFinished();
    readNews(process);
    m_messages = process.readAllStandardError();
    return trouble.isEmpty() ? reasonOfEnd(process, m_messages) : trouble;
}

void Watch::keepFile(const QString& trouble) const
{
    const QString name = QString("%1-%2").arg(m_seed).arg(m_samples.nameFor(m_seed));
    write(foundPath(name), m_samples.damagedBytes(m_seed));
    write(foundPath(name + ".txt"), trouble.toUtf8() + "\n\n" + m_messages);
    std::cout << name.toStdString() << ": " << trouble.toStdString() << std::endl;
}

void Watch::openFiles(quint32 first, quint32 last)
{
    while (first <= last) {
        const quint32 end = std::min(first + filesOfProcess - 1, last);
        const QString trouble = openUntilTrouble(first, end);
        first = end + 1;
        if (!trouble.isEmpty()) {
            ++count().troubled;
            keepFile(trouble);
            first = m_seed + 1;
        }
    }
}

void Watch::printCounts() const
{
    for (const auto& [suffix, count] : m_counts)
        std::cout << suffix.toStdString() << ": " << count.tried << " tried, " << count.opened
                  << " could be opened, " << count.troubled << " made trouble\n";
}

int main(int argc, char** argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    if (!qEnvironmentVariableIsSet("ASAN_OPTIONS")) // memory that isn't there is no fault by itself
        qputenv("ASAN_OPTIONS", "allocator_may_return_null=1:detect_leaks=0:quarantine_size_mb=16");
    if (!qEnvironmentVariableIsSet("UBSAN_OPTIONS"))
        qputenv("UBSAN_OPTIONS", "halt_on_error=1:print_stacktrace=1");
    const QTemporaryDir userData; // looks and lists change it
    for (const char* variable : {"XDG_DATA_HOME", "XDG_CONFIG_HOME", "XDG_CACHE_HOME"})
        qputenv(variable, userData.path().toUtf8());
    const QApplication application(argc, argv);
    const QStringList arguments = QCoreApplication::arguments();
    const auto kind = std::ranges::find_if(
        kinds, [&](const DamagedKind* known) { return known->name == arguments.value(1); });
    if (arguments.size() < 5 || kind == std::end(kinds)) {
        std::cerr << "damaged_files KIND FOLDER FIRST LAST\n";
        return 1;
    }
    KXVqrlService::vqrlInitWithResourcePath({});
    const QDir folder = arguments[2];
    const Samples samples = samplesOf(**kind, folder);
    const quint32 first = arguments[3].toUInt(), last = arguments[4].toUInt();
    if (arguments.value(5) == openHere) {
        openFiles(samples, first, last);
    } else {
        Watch watch(samples, folder);
        watch.openFiles(first, last);
        watch.printCounts();
    }
}
