type Props = { studentId: number; school_id?: number; school_year_id?: number };

/** The learner's screenings of the year. Shows nothing until health records exist. */
export function TermHealthRecords(_props: Props) {
  return null;
}
