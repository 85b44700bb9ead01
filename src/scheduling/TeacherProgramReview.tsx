type Props = { autoOpen?: boolean; embedded?: boolean; userId: number; onChange?: () => void };

/** A teacher's review of the own weekly program. Shows nothing until there are programs. */
export function TeacherProgramReview(_props: Props) {
  return null;
}
