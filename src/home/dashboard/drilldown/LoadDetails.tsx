/*
 * Lists the facts of one teaching load, drawn from the load it is handed without a request of its
 * own.
 */
import { ArrowRight } from 'lucide-react';
import { Link } from 'react-router';
import { grouped } from '@/app/ui/counted';
import { FactList } from '@/app/ui/FactList';
import type { DashboardLoad } from '../records';
import { curriculumLabel } from '../tables';
import './LoadDetails.css';

/** One class of a teacher in one term. */
export function LoadDetails({ load }: { load: DashboardLoad }) {
  const { subject, section, teacher, grade_status, period } = load;
  // The path carries no id: the link leads to the sections page as a whole, not to this section.
  const sectionDetails = (
    <>
      {section.name}
      <Link className="load-section-link" to="/sections">
        Open authorized section details <ArrowRight size={15} aria-hidden />
      </Link>
    </>
  );
  // A load without grade_status shows 0 for both counts. Underscores in the subject's type become
  // spaces.
  return (
    <FactList
      facts={[
        ['Grade', section.grade],
        ['Section', sectionDetails],
        ['Teacher', teacher],
        ['Subject type', subject.type?.replaceAll('_', ' ')],
        ['Finalized learner grades', grouped(grade_status?.finalized ?? 0)],
        ['Grades not yet final', grouped(grade_status?.not_final ?? 0)],
        ['Curriculum', curriculumLabel(subject.curriculum)],
        ['Term', `Term ${period}`],
      ]}
    />
  );
}
