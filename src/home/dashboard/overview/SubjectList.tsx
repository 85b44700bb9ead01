import type { OverviewSubject } from '../records';
import { RecordedTaskProgress } from './RecordedTaskProgress';
import './SubjectList.css';

export type OpenSubject = (subject: OverviewSubject) => void;

type Props = {
  subjects: readonly OverviewSubject[];
  /** The line under each name. */
  about: (subject: OverviewSubject) => string;
  /** Their term is still to come: what is recorded belongs to the terms before it. */
  upcoming?: boolean;
  onOpen: OpenSubject;
};

export function SubjectList({ subjects, about, upcoming, onOpen }: Props) {
  return (
    <ul className="subject-list">
      {subjects.map((subject) => (
        <li key={subject.id}>
          <button type="button" onClick={() => onOpen(subject)}>
            <strong>{subject.name}</strong>
            <span className="subject-list__about">{about(subject)}</span>
            {!upcoming && <RecordedTaskProgress progress={subject.progress} />}
          </button>
        </li>
      ))}
    </ul>
  );
}
