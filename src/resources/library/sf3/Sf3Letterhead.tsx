import { officialLetterhead } from '@/papers/letterhead';
import { DocumentTitle } from '@/papers/pieces';
import type { Sf3Report } from '../api';

type Props = { data: Sf3Report; page: number; pages: number };

export function Sf3Letterhead({ data, page, pages }: Props) {
  // The form was made for Senior High School, and Junior High School uses it as well.
  const level = data.section.grade > 10 ? ' for Senior High School' : '';
  return (
    <div className="sf3-letterhead">
      {officialLetterhead(data.school.school_name)}
      <DocumentTitle title="SCHOOL FORM 3 (SF3)" subtitle={`Books Issued and Returned${level}`}>
        <span className="sf3-letterhead__page">
          Page {page} of {pages}
        </span>
      </DocumentTitle>
    </div>
  );
}
