import type { TextSection } from '../../pageText';

/** 2.15.56 to 2.15.0, the newest first. */
export const earlyReleases2_15: readonly TextSection[] = [
  [
    'Patch update · 2.15.56 · Pressed twice, saved once',
    'A button that is pressed twice, or a request whose answer was lost on the way, no longer adds a record a second time. The school’s server recognizes the repetition and gives the first answer again, for payments and enrollments as well as for events.',
  ],
  [
    'Patch update · 2.15.52 · Every key press is kept',
    'Scores and attendance marks are written on the device the moment they are typed and sent in the background. The page says whether the school has them yet. If the battery dies in the middle of a class, the entries are still there afterwards.',
  ],
  [
    'Patch update · 2.15.48 · One search for the whole school',
    'The round search button finds learners, teachers, sections, books, items and pages from anywhere. Two letters are enough to begin, Enter opens the first result, and everyone finds only records that they may open. The button can be moved aside.',
  ],
  [
    'Patch update · 2.15.44 · Slips with signatures and a QR code',
    'Borrowed books and equipment get a slip with the item, the borrower, the dates and lines for the signatures. Its QR code finds the loan again at the return. Several slips fit into one print job, and all of them can be saved as a PDF.',
  ],
  [
    'Patch update · 2.15.40 · Cash on its way to the treasurer',
    'Money that a teacher has collected stays in sight until the treasurer has accepted it. A remittance lists the payments that it contains, nobody can accept money that they hand over themselves, and each step keeps its date and its person.',
  ],
  [
    'Patch update · 2.15.36 · Receipts that families can check',
    'Each payment has a receipt with a number of its own and a QR code. The page behind the code shows the amount, the date and who received the money. It does not name the learner, since a receipt may pass through many hands.',
  ],
  [
    'Patch update · 2.15.32 · Contributions in packages',
    'Several contributions can be announced together, each with its own amount and purpose. A contribution may count for each learner or once for a family with several children, and voluntary ones are marked so that nobody mistakes them for a debt.',
  ],
  [
    'Patch update · 2.15.28 · Families send a photo of their receipt',
    'Parents who have paid at the school can send a photo of the paper receipt and say what it was for. The teacher compares it, accepts or returns it with a note, and the family sees the decision without having to come to school again.',
  ],
  [
    'Patch update · 2.15.24 · My Children',
    'Parents find each of their children on one page, with class, adviser, attendance and released grades. Reading progress is shown over the school years, and a year without a test says so. Learners whom the school has not linked do not appear.',
  ],
  [
    'Patch update · 2.15.20 · The family as a tree',
    'A family opens as a tree of parents, guardians and children, with the class of each learner. Half-siblings and guardians have their right place. The tree can be saved as a large sheet, and each person in it opens their own details.',
  ],
  [
    'Patch update · 2.15.16 · Contacts for those who need them',
    'Telephone numbers and addresses of parents appear to advisers and offices that have to reach them. Subject teachers still see who belongs to a learner, but no contacts. How a household lives is shown only to those who keep its record.',
  ],
  [
    'Patch update · 2.15.12 · SF10 with all school years',
    'School Form 10 puts the years of a learner one after the other, with the grades of each subject as they were released at the time. Terms that are not finalized are marked on the page, and the preview shows the sheets as they will be printed.',
  ],
  [
    'Patch update · 2.15.8 · SF9B in the division’s layout',
    'Advisers can print report cards on the template of the division besides the usual SF9. Both take their grades and days from the same records. Cards of a whole class are exported one after the other, and the export goes on where it was stopped.',
  ],
  [
    'Patch update · 2.15.4 · SF2 agrees with the daily marks',
    'School Form 2 is filled from the attendance of each day. Where the periods of a day say different things, the adviser sees them side by side and decides what the form shows. SF4 and the report card use the same result.',
  ],
  [
    'Minor update · 2.15.0 · Official forms from daily work',
    'Report cards, permanent records and the monthly attendance reports now come from the class record and the daily attendance. Nobody copies figures from one form into another. Each form has a preview, and says which entries are still missing.',
  ],
];
