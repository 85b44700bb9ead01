/*
 * Lists the exams one page at a time, with the texts of each on one side and the caller's action
 * on the other. The whole list is already in memory; usePagedRows cuts out the rows, and its
 * result also feeds the pagination bar. The page number belongs to the caller, so a turn of the
 * page goes out through onPage and returns as a prop.
 */
import { MapPin } from 'lucide-react';
import type { ReactNode } from 'react';
import { buildConfig } from '@/app/config/config';
import { Badge } from '@/app/ui/Badge';
import { PaginationBar } from '@/app/ui/PaginationBar';
import { usePagedRows } from '@/app/ui/usePagedRows';
import { type ExamListEntry, isTakenAtSchool } from '../records';
import { extentText } from './examTexts';
import './ExamList.css';

/**
 * Used for both the cut and the bar, which have to agree: 45 exams make pages of 20, 20 and 5.
 */
const pageSize = 20;

type Props = {
  exams: readonly ExamListEntry[];
  page: number;
  onPage: (page: number) => void;
  /** What the reader may do with an examination. */
  action: (exam: ExamListEntry) => ReactNode;
};

export function ExamList({ exams, page, onPage, action }: Props) {
  const shown = usePagedRows(exams, page, pageSize);
  return (
    <>
      <ul className="exam-list">
        {shown.rows.map((exam) => (
          <li key={exam.id}>
            <ExamText exam={exam} />
            <div className="exam-list__action" data-print="hide">
              {action(exam)}
            </div>
          </li>
        ))}
      </ul>
      <PaginationBar {...shown} pageSize={pageSize} onChange={onPage} />
    </>
  );
}

function ExamText({ exam }: { exam: ExamListEntry }) {
  const { term, provider, subject_name, subject_code, title, section_name } = exam;
  // Keeps the section from being shown twice: with the title 'Quiz 1 - Narra' and the section
  // 'Narra' only the title appears. Without a title the section stands alone.
  const isNamed = section_name && title?.includes(section_name);
  return (
    <div className="exam-list__text">
      <div>
        <p className="eyebrow">
          Term {term} · {(provider || 'quillet').toUpperCase()}
        </p>
        <h3>
          {subject_name || title} {subject_code && <small title={subject_code}>{subject_code}</small>}
        </h3>
        <p>{[title, isNamed ? null : section_name].filter(Boolean).join(' · ')}</p>
      </div>
      <div>
        <p className="exam-list__extent">{extentText(exam)}</p>
        {exam.in_progress && <Badge tone="warning">Begun, not submitted yet</Badge>}
        {isTakenAtSchool(exam) && (
          <Badge tone="info">
            <MapPin size={13} aria-hidden /> {buildConfig.schoolDisplayName} · within{' '}
            {exam.location_radius_meters} m
          </Badge>
        )}
      </div>
    </div>
  );
}
