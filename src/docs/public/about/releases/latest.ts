import type { TextSection } from '../../pageText';

/** From 2.15.60 on, the newest first. */
export const latestReleases: readonly TextSection[] = [
  [
    'Feature update · 2.15.122 · The school’s population over the years',
    'Population Statistics compare the school years by grade, section and sex. Each figure says what it counts, a chart shows where enrollment grows or falls, and the table beside it can be printed for the school’s planning.',
  ],
  [
    'Feature update · 2.15.121 · Accounts and registrations in one place',
    'Account Management lists who can sign in and which registrations wait for a decision. Administrators find an account by name, role or state, change its role or password, and see at once when a colleague has already decided on a request.',
  ],
  [
    'Patch update · 2.15.120 · On-demand audit sections',
    'The audit log opens with the latest activity. Account histories and decisions on access load when you open their section, so the page is there quickly even at the end of a long school year, and a slow line carries only what you want to read.',
  ],
  [
    'Patch update · 2.15.119 · Wide sheets for statistics and the audit log',
    'Population Statistics and the audit log print in landscape. Columns that used to be cut at the edge of the paper now stand on it, dates and names keep to one line, and long tables repeat their headings on each sheet, so that a printed list can be read by itself.',
  ],
  [
    'Patch update · 2.15.118 · A page for accounts that wait',
    'Whoever has signed in with Google and is not yet known to the school sees a page that says so. It asks by itself whether the adviser has approved the account, and opens the workspace when that is the case. Until then it shows no record of any learner.',
  ],
  [
    'Feature update · 2.15.117 · From an attendance rate to the mark behind it',
    'Attendance Provenance follows a percentage from the school to the grade, the section, the learner and the single mark, with who made it and when. Staff can explain a figure in a report without adding it up again by hand.',
  ],
  [
    'Patch update · 2.15.116 · Learners who have left',
    'Lists of learners at risk, attendance rates and class sizes no longer count those who have transferred or left. Their days and grades up to the last one stay on record, and School Form 2 shows them in the month in which they went.',
  ],
  [
    'Patch update · 2.15.115 · E-mail settings with a test',
    'Administrators set the sender, the mail server and its encryption for the school’s e-mails on one page, and send themselves a test before anyone else gets one. The password of the mail server is never shown again, not even to the person who entered it.',
  ],
  [
    'Patch update · 2.15.114 · The school’s boundary on a page of its own',
    'Where learners must be to check in now has its own settings page. The school takes the centre from a device that stands on the campus, chooses the radius and says how precise a location must be. Two administrators who change it at once learn of each other.',
  ],
  [
    'Patch update · 2.15.113 · Notifications that lead somewhere',
    'Each notification opens the record that it is about: the request to approve, the measurement to review, the answered receipt. What a colleague has settled meanwhile leaves the list by itself, and one button marks everything that is left as read.',
  ],
  [
    'Patch update · 2.15.112 · SF4 as a workbook',
    'School Form 4 can be downloaded as a spreadsheet with the official rows and columns. It is filled from the same School Form 2 reports as the page, so that the monthly consolidation, its printed sheet and the file for the division show the same totals.',
  ],
  [
    'Section update · 2.15.112 · Section Beadles',
    'Advisers name up to two beadles for a section, each for the whole class or for one subsection. The page shows who named them, and a learner who leaves the class gives up the task at once. Beadles mark the class that is running, and no other.',
  ],
  [
    'Patch update · 2.15.111 · Your own profile, by topic',
    'My Profile sorts what the school knows about you into tabs: personal details, enrollment, health, contributions and library. What is missing is listed first, and every field that you may correct yourself can be changed right there.',
  ],
  [
    'Patch update · 2.15.110 · The parents’ association in one chart',
    'PTA Management shows the officers of the association with their posts, the class presidents and the advisers who work with them. Posts that are vacant are marked as such, and the order that governs the association opens beside the chart.',
  ],
  [
    'Patch update · 2.15.109 · Officers of sections and of the school',
    'Class officers and the officers of the student government are assigned from the section’s and the school’s own lists. The badge of an office appears beside the learner’s name wherever the office matters, and goes with it when somebody else takes over.',
  ],
  [
    'Patch update · 2.15.108 · Planning of LAC sessions',
    'School heads plan learning action cell events with their sessions, topics and facilitators, and record who completed them. A certificate can be issued only to those who did, and an event that is already on a certificate can no longer be removed.',
  ],
  [
    'Patch update · 2.15.107 · LAC certificates that can be checked',
    'Certificates of participation and facilitation carry a QR code. Whoever scans it sees whether the school gave the certificate and whether it is still valid, without an account. A certificate that was taken back says so clearly, on the screen and on paper.',
  ],
  [
    'Patch update · 2.15.106 · Courses and examinations',
    'Learners find the examinations of their own subjects, with the time that they have and the rules that apply. Answers are kept on the device with each choice, so a lost connection or a closed page costs nobody an answer, and the score reaches the class record.',
  ],
  [
    'Patch update · 2.15.105 · Scores for groups and pairs',
    'Teachers divide a class into groups or pairs for a task and enter one score, or one rubric, for all members. A learner who was absent or did something different gets a score of their own, and the class record shows where each one comes from.',
  ],
  [
    'Patch update · 2.15.104 · A test for the camera check',
    'Learners can try whether their device would recognize them, when the school has switched the test on. The comparison stays on the device, the test records no attendance, and a failed one has no consequence. It explains what to change, such as the light.',
  ],
  [
    'Patch update · 2.15.103 · Blank sheets for the week',
    'Advisers download attendance sheets for a week, with the names of the class and its periods in place. They serve on days without power or devices, and what was written on paper can be entered afterwards for each day and period.',
  ],
  [
    'Patch update · 2.15.102 · Updates that wait for you',
    'A new release announces itself in a corner of the page and can be put aside. It restarts the client only when nothing is half written: an open form or an entry on its way to the school comes first, and the notice says what it is waiting for.',
  ],
  [
    'Patch update · 2.15.101 · Class programs for the wall',
    'Class and teacher programs can be saved as pictures or as A1 sheets for printing. Long subject names and rooms stay readable from a distance, and a program that somebody still has to approve shows the name and post of the person who signs it.',
  ],
  [
    'Patch update · 2.15.100 · Teachers review their program',
    'Every teacher can look through their own weekly program, confirm it, or ask for a change. When a colleague’s class is in the way, the request goes to that colleague, who agrees or declines. The program changes only after that, and both see what became of the request.',
  ],
  [
    'Patch update · 2.15.97 · Conflicts in the schedule',
    'The schedule editor says at once when a teacher, a room or a section would be in two places. It offers free times and teachers who know the subject, and a separate list shows the conflicts that are left before the program is published.',
  ],
  [
    'Patch update · 2.15.94 · A colleague’s newer mark',
    'When two people mark the same learner, the newer mark counts, whichever device reaches the school first. The page reads the class again and shows what is stored now, so nobody goes on working with a mark that was replaced an hour ago.',
  ],
  [
    'Patch update · 2.15.91 · Shared computers',
    'Entries that wait for a connection belong to the person who made them. When somebody else signs in on the same computer, they stay encrypted and are sent only after their owner has signed in again. The sign-in page says how many are waiting.',
  ],
  [
    'Patch update · 2.15.88 · From the textbook to School Form 3',
    'Textbooks that a class receives are entered once, for all learners or for some. School Form 3 takes its dates from there, for each term, and marks books that were lost or damaged, so that the library and the adviser no longer keep two lists.',
  ],
  [
    'Patch update · 2.15.85 · One desk for releases and returns',
    'Custodians find on one page what was approved and waits to be handed out, and on another what is due back. Several items can be released or taken back together, and the condition of each is noted on the way, so that damage is found at the desk and not weeks later.',
  ],
  [
    'Patch update · 2.15.82 · Learners borrow for a class',
    'Learners ask for equipment for one of the day’s classes from their own device. They choose whether the subject teacher, the custodian or both sign for it, see when it has to be back, and can tell the custodian that they are bringing it.',
  ],
  [
    'Patch update · 2.15.79 · Height and weight by age',
    'The body mass index of a learner is compared with the reference for the same age and sex. A height below an earlier one asks for a second measurement, and what learners enter themselves counts only after the nurse has looked at it.',
  ],
  [
    'Patch update · 2.15.76 · Services and medicines of the clinic',
    'The nurse keeps the stock of medicines with their expiry dates and the amount at which each should be ordered again. Medicine that is given out is taken off the stock and noted in the learner’s record in one step, together with the complaint and the dose.',
  ],
  [
    'Patch update · 2.15.73 · Whole lists on paper',
    'A printed list holds every record that matches the filters, not only the page on the screen. Long lists repeat their headings on each sheet, and buttons, menus and empty columns stay off the paper. The same goes for lists that are saved as a PDF.',
  ],
  [
    'Patch update · 2.15.70 · Pages that open at once',
    'A page that you have opened before shows what it held last while the new data is on its way. It stays at rest until then, so that nobody presses a button for something that has changed. On slow lines this saves the longest wait of the day.',
  ],
  [
    'Patch update · 2.15.67 · Names are found by any word',
    'People are found by first name, last name or both, in any order and without accents: “pena ana” finds Ana Peña. Lists, papers and messages write a name in the same way everywhere, so that two spellings no longer look like two persons.',
  ],
  [
    'Patch update · 2.15.64 · Learners who change their class',
    'When a learner moves to another section during the year, the days, absences and released grades of the former class come along. Both advisers see the day of the move, and the forms of each month count the learner in the class of that time.',
  ],
  [
    'Minor update · 2.15.60 · Two people at one record',
    'Forms save only what you have changed. If a colleague has changed the same field meanwhile, both values are shown beside it and you decide which one stays. Changes to other fields are joined without a question, and nothing is overwritten in silence.',
  ],
];
