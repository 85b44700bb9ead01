import type { TextSection } from '../../pageText';

/** 2.14.6 to 2.8.2, the newest first. */
export const releasesUpTo2_14: readonly TextSection[] = [
  [
    'Patch update · 2.14.6 · Monthly movement in SF4',
    'School Form 4 adds up the official attendance reports of all sections and shows who has entered, transferred or left in the month. Sections whose report is still missing are named, so that the school knows whom to remind before the form goes out.',
  ],
  [
    'Patch update · 2.14.5 · Enrollment at a glance',
    'The enrollment page shows each grade with its sections and the learners in them, and the latest changes of the school year. A learner can be placed in a section or moved from there, and the reason for leaving is kept with the date.',
  ],
  [
    'Patch update · 2.14.4 · The same tables for every school',
    'New databases are made from one written description, so that schools with the same release have the same tables and rules. The limit of two beadles in a section is checked when one is named, on every device and however the request arrives.',
  ],
  [
    'Patch update · 2.14.3 · Reading progress over the years',
    'Year-over-Year Tracking shows how many learners were assessed in reading and which level they reached, for each school year. It can be narrowed to one grade, and each learner counts once in a year, however many tests were taken.',
  ],
  [
    'Patch update · 2.14.2 · Registrations that look alike',
    'A second registration with the learner number of one that still waits is turned away with an explanation, while the same form sent twice counts once. Advisers no longer decide on two requests for one learner, and a family that was unsure gets one clear answer.',
  ],
  [
    'Patch update · 2.14.1 · One account, several functions',
    'A teacher who is also a parent, or an adviser who also works in an office, changes between these functions in the account menu. Each function shows its own menu and records, and the one that was chosen last is kept on that device.',
  ],
  [
    'Minor update · 2.14.0 · Google SSO and adviser-verified student registration',
    'Where the school has switched it on, accounts can sign in with Google. A learner who comes for the first time this way completes a short registration, and the adviser checks it against the class before any record opens. The password sign-in stays.',
  ],
  [
    'Patch update · 2.13.5 · Certificates for perfect attendance',
    'The system finds the learners without an absence in a term, and the adviser issues their certificates in one go. Each has a serial number and a code by which it can be checked, and a certificate that was issued by mistake can be taken back.',
  ],
  [
    'Patch update · 2.13.4 · Honors from released grades',
    'Candidates for honors are listed with the average that counts for the award. Only finalized grades enter into it. A learner whose grades are incomplete appears with the subjects that are missing, so that nobody is left out by oversight.',
  ],
  [
    'Patch update · 2.13.3 · The organization of the school',
    'School Organization shows the school head, the coordinators, the departments and the advisers as charts. A post without a person is shown as vacant. The charts can be moved, enlarged and saved as sheets for the office wall.',
  ],
  [
    'Patch update · 2.13.2 · Education and certificates of teachers',
    'A teacher’s profile holds degrees, majors and national certificates from lists that are the same for everyone. The school sees at a glance which qualifications it has for a subject, and the details no longer depend on how somebody spelled them.',
  ],
  [
    'Patch update · 2.13.1 · Learner profiles by topic',
    'The profile of a learner opens with class, adviser and attendance. Grades, family, health, books and contributions follow under tabs of their own, each only for those who may see it. A new tab loads when it is opened, which spares slow lines.',
  ],
  [
    'Minor update · 2.13.0 · A directory of people and places',
    'Learners, teachers, sections, subjects and rooms have a directory with the same filters, columns and forms. Records lead to one another: from a section to its adviser, from there to the weekly program, and back to the list as it was.',
  ],
  [
    'Patch update · 2.12.5 · Anecdotal records find their way',
    'A record about a learner goes to the adviser first, who settles it or endorses it to guidance. Everyone who is involved sees the next step. The learner and the family read their own record, and nothing about other children who took part.',
  ],
  [
    'Patch update · 2.12.4 · Attendance as evidence',
    'Whoever writes an anecdotal record can attach attendance and grades as evidence. They choose which months and subjects matter and see beforehand how the page will print. Readers get only the evidence that they may see of that learner anyway.',
  ],
  [
    'Patch update · 2.12.3 · Data quality with the way to correct it',
    'The Data Quality Center lists learners without a birthdate, sections without an adviser and other gaps. Each finding explains why it matters and opens the very field in which it is corrected. What is settled leaves the list.',
  ],
  [
    'Patch update · 2.12.2 · How fresh the figures are',
    'The Data Freshness Center says when each source of the school’s figures was last brought up to date, such as attendance, grades or borrowed books. Entries that are overdue are marked and can be opened there, so that a report does not pass last month’s state off as today’s.',
  ],
  [
    'Patch update · 2.12.1 · Decisions and what followed',
    'Staff note which measure was taken about a finding in the school’s records, who is responsible for it and what came of it. Open measures, those under way and finished ones are counted at the top of the log, and each can be brought up to date later.',
  ],
  [
    'Minor update · 2.12.0 · Learner support in one workspace',
    'Anecdotal records, attendance alerts and the monitoring of learners who need support stand together in one menu group. Advisers start from the learners who need attention today, and guidance sees the cases that were endorsed to it.',
  ],
  [
    'Patch update · 2.11.5 · Class records on paper',
    'The class record prints with the official columns for each term, with all scores, weights and grades. Provisional grades carry a mark across the page. Large classes continue on a second sheet with the same headings, and the names stay complete.',
  ],
  [
    'Patch update · 2.11.4 · Grades that are not final',
    'Teachers can show learners and families how a term stands before it ends. Such grades are marked as not final wherever they appear, on the screen and on paper, and the teacher can hide them again with the same switch.',
  ],
  [
    'Patch update · 2.11.3 · What a term still lacks',
    'Before a term can be finalized, the class record names what is missing: a written work, a performance task or an examination. After that it lists learners who would remain without a grade, so that the teacher can decide with all facts at hand.',
  ],
  [
    'Patch update · 2.11.2 · Faster typing of scores',
    'Enter leads to the next learner, arrow keys move through the grid, and a score above the highest possible one is refused in its field. The names stay in sight while you scroll, and each grade follows your entry without a press of a button.',
  ],
  [
    'Patch update · 2.11.1 · Weights by subject',
    'Each subject starts with the weights that the department prescribes for written works, performance tasks and examinations. Where the school has approved others, the teacher enters them, and the page accepts only weights that add up to 100 percent.',
  ],
  [
    'Minor update · 2.11.0 · A new class record',
    'Scores, attendance and grades of a class stand in one record for each subject and term. Learners and families see the grades once they are released. Teachers open all their classes from one list, which shows what each of them still needs.',
  ],
  [
    'Patch update · 2.10.4 · Suspended classes and holidays',
    'The school calendar closes days, or single periods of a day, for the whole school or for some grades. Attendance is not asked for then, and the forms of the month leave these days out. An event can be changed later, and the counts follow.',
  ],
  [
    'Patch update · 2.10.3 · The class that is running',
    'Daily Attendance opens with the period of the present hour and the teacher’s own class. Earlier periods of the day are one press away. On days that the school calendar closes, the page says why there is nothing to record.',
  ],
  [
    'Patch update · 2.10.2 · Weekly programs for everyone',
    'Learners, parents and teachers see the weekly program that concerns them, with rooms and teachers. The class that is running is marked. On a phone the program shows one day at a time, and on paper it fits on a single sheet.',
  ],
  [
    'Patch update · 2.10.1 · Whole days in one step',
    'Advisers can mark a learner as present or absent for all periods of a day at once, or for several days. The system shows beforehand which periods are meant, leaves out those that the calendar closes, and keeps marks that are newer.',
  ],
  [
    'Minor update · 2.10.0 · Attendance by period',
    'Attendance is taken for each subject period instead of once a day. Present, late, absent and cutting class each have their own mark, and the day’s result follows from them. Teachers mark their own periods, and advisers see the whole day.',
  ],
  [
    'Patch update · 2.9.4 · Permissions explained before they are asked',
    'The Android app says why it needs the location, the camera or notifications before Android asks for them. Those who refuse can go on working with everything else, and the page shows where the permission can be given later.',
  ],
  [
    'Patch update · 2.9.3 · A selfie for the learner’s profile',
    'Learners take their profile picture with the live camera and crop it on the device. It can be replaced once every seven days. Pictures from the gallery are not accepted, because the same selfie serves as the reference for the camera check.',
  ],
  [
    'Patch update · 2.9.2 · Reminders before class',
    'The Android app reminds learners two minutes before a class begins and opens the check-in with one tap. The reminders of a week are kept on the device, so they also come when there is no signal. They can be switched off in the settings.',
  ],
  [
    'Patch update · 2.9.1 · Check-in from inside the school',
    'Learners confirm their attendance with the location of their device. The school’s server compares it with the boundary of the campus and keeps the result, not the place. If the location is not precise enough, the page says what helps.',
  ],
  [
    'Minor update · 2.9.0 · An app for Android',
    'The workspace is available as an Android app with the same pages as in a browser. It keeps the sign-in in the secure storage of the device, can show notifications, and hands papers to the printers that Android knows.',
  ],
  [
    'Patch update · 2.8.7 · Official issuances beside your work',
    'Staff look up orders, memoranda and advisories of the department and read them in a window over the page on which they are working. The page stays as it was, and a document can be downloaded or printed from the same window.',
  ],
  [
    'Patch update · 2.8.6 · Copies for days without connection',
    'Once a day a device keeps what its user will need in class: the rosters, the class records and the attendance reports. The copies are encrypted, hold only what the account may open, and disappear when the user signs out.',
  ],
  [
    'Patch update · 2.8.5 · Work waits for the connection',
    'Attendance and scores can be entered while there is no connection. They wait on the device and are sent in their order as soon as the school can be reached. A sign in the top bar says how many are waiting and what has gone wrong.',
  ],
  [
    'Patch update · 2.8.4 · School and school year in the top bar',
    'The school and the school year that you are looking at stand in the top bar and can be changed there. All pages follow. Former years stay open for reading, and a page says so when its records can no longer be changed.',
  ],
  [
    'Patch update · 2.8.3 · A menu for each role',
    'The menu shows only pages that your role can use, in groups that can be folded. On a phone it opens as a drawer. The server checks every request as well, so an address that someone has passed on opens nothing more than the menu would.',
  ],
  [
    'Patch update · 2.8.2 · A safer first sign-in',
    'Whoever signs in for the first time chooses a password of their own and reads the privacy notice before any record opens. Repeated wrong passwords make the next try wait, without locking out the owner on a device that the school knows.',
  ],
];
