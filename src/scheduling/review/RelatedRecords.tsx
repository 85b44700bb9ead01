/*
 * Links to the pages behind a teacher's program and calls onLeave when one is followed.
 */
import { Link } from 'react-router';
import type { ReviewSection } from './api';
import { curriculumPath } from './reviewRules';

type Props = { section: ReviewSection | undefined; onLeave?: () => void };

export function RelatedRecords({ section, onLeave }: Props) {
  // The curriculum link needs a section for its path, so there are three links until one is chosen
  // and four afterwards.
  const links = [
    ['/sections', 'Sections'],
    ['/teachers', 'Teachers'],
    ['/class-program', 'Class program'],
    ...(section ? [[curriculumPath(section), 'Curriculum']] : []),
  ];
  return (
    <nav aria-label="Related records">
      {links.map(([path = '', label]) => (
        <Link key={label} to={path} onClick={onLeave}>
          {label}
        </Link>
      ))}
    </nav>
  );
}
