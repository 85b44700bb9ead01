import { type IssuanceType, issuanceTypes } from '../../src/docs/issuances/records.ts';
import { manilaDate } from '../core/clock.ts';
import { addDays } from '../core/dates.ts';
import { officialSite } from '../directory/legalReferences.ts';
import { districts } from './places.ts';

type Sample = [
  type: IssuanceType,
  /** A date, or how many days before today. */
  issued: string | number | null,
  /** The series of an older one is its year, as that of the others is. */
  number: string,
  subject: string,
  /** What the document is about; the first sentence stands in the index too. */
  ...text: string[],
];

/** The orders that pages of the school cite, under the same names, and what offices usually send. */
// biome-ignore format: one issuance a line
const samples: Sample[] = [
  ['morvad_order', '2012-02-27', '14', 'Distribution, care, recording, retrieval, and disposal of textbooks and instructional materials', 'How a school hands out its textbooks, keeps account of them and takes them back.', 'Who loses a book, and what follows from it, is part of the guidelines.'],
  ['morvad_order', '2014-03-24', '4', 'Modified School Forms, including SF3 Books Issued and Returned', 'The school forms that take the place of the former ones.', 'Advisers keep the forms of their class, and the school head checks them.'],
  ['morvad_order', '2015-04-01', '8', 'Classroom Assessment Policy Guidelines', 'How learners are assessed in class, and how grades follow from it.', 'Written works, performance tasks and quarterly assessments have weights of their own.'],
  ['morvad_order', '2016-06-27', '54', 'Request and Transfer of Learner School Records', 'How records follow a learner to another school.', 'Schools send them to each other; no parent has to carry them.'],
  ['morvad_order', '2017-11-07', '58', 'School Form 8 Learner Health and Nutrition Report', 'The report of the height, weight and nutrition of a class.', 'Measurements are taken at the beginning and at the end of the school year.'],
  ['morvad_order', '2022-04-04', '13', 'Omnibus Guidelines on the Regulation of Operations of Parent-Teacher Associations', 'How the associations of parents and teachers are formed, led and held to account.', 'Collections are voluntary, and the association reports what became of them.'],
  ['morvad_order', '2023-07-24', '21', 'Brigada Eskwela Implementing Guidelines', 'How schools and their communities make the buildings ready for the first day of classes.', 'Volunteers are registered, and donations are recorded.'],
  ['morvad_order', '2024-07-23', '10', 'MATATAG Curriculum', 'The curriculum that replaces the former one, grade by grade.', 'Its learning areas, their hours and the years in which each grade begins are set out.'],
  ['morvad_order', '2026-05-29', '015', 'Revised Classroom Assessment, Grading, and Awards Guidelines', 'The present rules for assessment, grades and awards.', 'Three terms take the place of the four quarters.'],
  ['morvad_advisory', 61, '31', 'Invitation to the national science fair', 'Schools may send the projects of their own science fairs.', 'Entry is free, and taking part is voluntary.'],
  ['morvad_advisory', 33, '38', 'Free webinars on reading instruction', 'Teachers may join a series of evening webinars on reading.', 'Recordings remain open to those who could not attend.'],
  ['morvad_advisory', 12, '44', 'Poster contest on road safety', 'Learners of all grades may draw a poster on a safe way to school.', 'Posters are handed in through the school head.'],
  ['division_memo', 96, '102', 'Schedule of the division meetings of school heads', 'When and where the school heads of the division meet this school year.', 'Who cannot come sends the assistant principal.'],
  ['division_memo', 74, '118', 'Submission of School Form 4 for the first months of the school year', 'Until when the monthly reports reach the division office.', 'A report that needs a correction goes back to the registrar.'],
  ['division_memo', 52, '127', 'Training of teachers on remedial reading', 'Two days of training for one teacher of each school.', 'Classes of those who take part are covered by colleagues.'],
  ['division_memo', 40, '133', 'Inventory of laptops and tablets', 'Property custodians count the devices that the division has issued.', 'Missing devices are reported with the name of the last borrower.'],
  ['division_memo', 27, '139', 'Division athletic meet', 'The games, the venues and the rules of the meet.', 'Athletes bring a medical certificate and the consent of a parent.'],
  ['division_memo', 15, '146', 'Height and weight measurement of learners', 'The weeks in which advisers and nurses measure their learners.', 'Results are entered in the health records of the school.'],
  ['division_memo', 6, '151', 'Earthquake drill of the quarter', 'All schools hold the drill on the same morning.', 'Each school reports how long the evacuation took.'],
  ['division_memo', 1, '153', 'Learning Action Cell sessions of the month', 'The topics of the sessions, and who leads them.', 'Certificates follow from the attendance register.'],
  ['office_memo', 58, '21', 'Office hours during the typhoon season', 'How offices stay open when classes are suspended.'],
  ['office_memo', 36, '24', 'Care of official e-mail accounts', 'What to do when an official account was opened by someone else.', 'Passwords are never sent by e-mail or text message.'],
  ['office_memo', 9, '29', 'Schedule of the records section', 'On which days the records section receives visitors.'],
  ['division_advisory', 45, '57', 'Water interruption in the eastern district', 'Schools of the eastern district store water for two days.'],
  ['division_advisory', 20, '63', 'Dengue prevention in schools', 'Standing water is emptied each Friday.', 'The nurse reports cases to the health office on the same day.'],
  ['division_advisory', 3, '66', 'Suspension of face-to-face classes because of heavy rain', 'Learners work at home with their modules.', 'Teachers note who could be reached.'],
  ['division_advisory', null, '12', 'Contact numbers of the division office', 'Whom to call for accounts, records and payments.'],
  ['division_advisory', -1, '67', 'Resumption of face-to-face classes', 'Classes are held at school again.'],
];

const division = districts[0]?.division_name ?? '';

export function buildIssuances(now: Date) {
  const today = manilaDate(now);
  return samples.map(([type, issued, number, subject, ...text]) => {
    const date = typeof issued === 'number' ? addDays(today, -issued) : issued;
    const isOrder = type === 'morvad_order';
    const series = date ? `, s. ${date.slice(0, 4)}` : '';
    const file = `MO_s${date?.slice(0, 4)}_${number.padStart(2, '0')}`;
    return {
      type,
      source: type.startsWith('morvad') ? 'Morvad Central Office' : division,
      title: `${titleOf(type)} No. ${number}${series} - ${subject}`,
      description: text[0] ?? null,
      issued_at: date && `${date}T08:00:00+08:00`,
      source_url: isOrder ? `${officialSite}/orders/${file}.pdf` : null,
      document_text: text.join('\n'),
      // The newest ones stand at their sources until somebody synchronizes.
      collected_at: !date || date < addDays(today, -2) ? now.toISOString() : null,
      cached_at: isOrder && date && date < '2016' ? now.toISOString() : null,
    };
  });
}

const titleOf = (type: IssuanceType) =>
  issuanceTypes[type].replace(/\b[a-z]/g, (letter) => letter.toUpperCase());
