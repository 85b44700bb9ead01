/*
 * Holds the whole wording of the documentation page as one constant: a title, an introduction and
 * an ordered list of sections, each a pair of heading and paragraph. DocumentationArticle passes
 * it through plainSections, then uses the headings as topics and the pairs as the body, so a
 * section added here reaches both without a change to the component. It is prose only: the times,
 * school years and limits named in it are not read from the rules they describe, and a change to
 * such a rule has to be written here by hand.
 */
import type { PublicPageText } from '../pageText';

/**
 * Each entry is heading first, paragraph second; both are strings, so a swapped pair would still
 * compile. Headings should differ, because anchorOf gives equal headings equal names, and
 * rewording one changes its name: "Parent, PTA, and Brigada links" becomes
 * "parent-pta-and-brigada-links", and a version number in a heading becomes part of the name too.
 * The attendance limits must leave no gap: for a class at 8:00 the text opens check-in at 7:55,
 * counts 8:10 as Present, 8:11 to 8:19 as Late and 8:20 as Absent. Apostrophes are typographic,
 * since a straight one would end the single-quoted string.
 */
export const documentationText: PublicPageText = {
  title: 'System Documentation',
  intro:
    'A practical guide for learners, families, teachers, beadles, advisers, guidance personnel, school heads and administrators.',
  sections: [
    [
      'Database reproducibility and release controls · 2.14.4',
      'The tables of the database are written down together with the server, one description for each area of the school, and every new database is made from them. Two schools with the same release therefore have the same tables. When a release changes the tables, all records come along, and the former database file is kept beside the new one. Rules that involve several records, such as at most two beadles in a section, are checked by the server at each write. Lessons and studies query a demo school, never the records of real learners.',
    ],
    [
      'Quality assurance and safe update acceptance',
      'Before a release is accepted, each requirement is followed to the records that it needs, the rules that protect them and the answer that the server gives. Tests cover who may read what, grades and attendance worked out from known cases, two people at one record, and lost connections. Browsers learn of a new release from the school’s server and offer a restart when nothing typed would be lost. The Android app installs only a package from the official address whose signer and checksum are the expected ones.',
    ],
    [
      'Least-privilege database operations',
      'The server still does everything with one account: it reads and writes all records, and changes the tables when a new release needs that. These are more rights than daily work takes, which is recorded as a security lapse. The plan is to separate them in stages: an account for daily work, one that changes tables, and one for reports, which only reads. Passwords and keys stand in the settings of the server, never in a guide, a message or a screenshot.',
    ],
    [
      'Class Record and grade release',
      'The subject teacher enters the scores in the Tavrel Record, and the grades follow from them by the weights of the subject. Until a term is finalized, learners, families and the adviser see none of its grades, unless the teacher switches partial grades on; these carry the mark that they are not final. Finalizing a term locks its scores and releases its grades. To correct a score after that, the teacher reopens the term first.',
    ],
    [
      'Curriculum and grading transition',
      'Which subjects a class can have depends on its grade level and school year. In 2026–2027, Grades 7 to 10 follow MATATAG and Grade 11 the Strengthened Senior High School program, while Grade 12 finishes the K-12 program with which it began. From 2027–2028 on, both senior grades follow the strengthened program. A subject keeps the weights and examinations of its own curriculum, so grades of earlier years stay as they were given.',
    ],
    [
      'Attendance prompts and approval',
      'The Android app reminds learners of a class two minutes before it starts, if they allow notifications. A learner can check in from five minutes before the start until the class ends: up to ten minutes after the start counts as Present, from 11 to 19 minutes as Late, and from 20 minutes as Absent. When the device is inside the school’s boundary and its location is precise enough, the check-in is recorded at once and nobody has to approve it. Learners who cannot check in are marked by the teacher, the adviser or the beadle.',
    ],
    [
      'Attendance authority and beadles',
      'Subject teachers record the attendance of their own periods, advisers that of their class, and school heads and administrators that of every class. A beadle marks the class that is running, and only from inside the school and with their own attendance in that period already recorded. Nobody can mark a day that is still to come. Each mark keeps who made it and when, and who approved it, and the audit log also names the device.',
    ],
    [
      'Official forms and printing',
      'The Class Record and School Form 2 print on landscape sheets with the official columns. The SF9 report card takes an A4 sheet in landscape, and SF10 lists a learner’s years one after the other. While grades are provisional, “GRADES ARE NOT FINAL” lies across the page. Look at the preview before you print, and choose the paper size that it names.',
    ],
    [
      'Library and SF3',
      'The library keeps its titles and copies, gives textbooks to whole classes and lends books for a short time. Each textbook has a slip to sign and a QR code, and a checklist helps when books come back. Learners see their own textbooks and loans and can ask for a book. School Form 3 lists the approved textbooks of a class for each term, with the dates on which they were given out and returned.',
    ],
    [
      'Assets and Inventory',
      'Each item has a place, a custodian and a condition. A learner asks for equipment for one of the day’s classes, from inside the school and until that class ends, and chooses whether the subject teacher, the custodian or both sign for it. The custodian approves the request, releases the item and takes it back. Slips with signatures and a QR code go with the item.',
    ],
    [
      'Anecdotal learner support',
      'Choose the learners, the level and the category, and write down the subject, the date, the time and the place. Describe what you saw and heard and what was done. The record goes to the adviser, who acknowledges it and settles it or endorses it to guidance. Whoever settles it writes down what was agreed, which the family reads too. Attendance and failing grades can be attached as evidence.',
    ],
    [
      'Class officers and payments',
      'Class officers are assigned in the section’s record. Teachers, advisers and the treasurer of the parents’ association can ask for a contribution, which families see once it is approved. Every collection names who received the money, and cash is followed until the treasurer has accepted it. The register can be narrowed by class, contribution and state, and families are told of new notices and of decisions on their receipts.',
    ],
    [
      'Parent, PTA, and Brigada links',
      'A parent’s account shows the learners to whom the school has linked it. The school office calls meetings of all parents, and advisers call those of their class. Parents check in on the day of the meeting, and the school adds those who signed on paper. Brigada Eskwela campaigns show their coordinator, volunteers, activities and donations.',
    ],
    [
      'Family directory and tree',
      'Look for a family by name, section or relationship. You find the families of the learners whom you teach, advise or keep records of; families find themselves. A card opens the family tree, and a person in the tree opens their details. Contacts and household details appear only to those who need them.',
    ],
    [
      'Learner health records',
      'The list can be narrowed by class, term and result. Learners enter their own height and weight, which count once the nurse has approved them. Advisers measure the learners of their class, and the nurse all learners of the school. When a height is smaller than an earlier one, the server asks to measure again.',
    ],
    [
      'Health services, medicines, statistics, and settings',
      'The nurse and the school heads keep the kinds of health services, the medicines and their stock, and the settings of the clinic. Advisers enter the services that their learners received. Statistics and reports show the school year, class and term that are selected, and say so on paper.',
    ],
    [
      'QR collection receipts',
      'Every collection gets a receipt number of its own that never changes, with a QR code. The page behind the code tells whoever holds the receipt what was paid for, the date, the amount, how it was paid, who received it and the number. It names no learner.',
    ],
    [
      'Notifications and Android updates',
      'One number counts what you have not read, wherever it stands: on the notifications page, the bell, the logo and the app’s icon. The round search button can be moved out of the way. Get the Android app and its updates only from the school’s official download.',
    ],
    [
      'Support workflow',
      'Check the selected school and school year before you enter anything. If something looks wrong, note the page, the time and the message, and ask your adviser, then the school’s Nimbra administrator. Report a lost device or a privacy incident to the school head at once.',
    ],
  ],
};
