/*
 * Defines the columns of the learner list and the address of a learner's profile. Apart from the
 * name, which links to the profile and has a copy button beside it, each cell is a button that
 * copies its own text. The copying itself belongs to the caller, who receives the label and the
 * value through `onCopy`.
 */
import { Copy } from 'lucide-react';
import { Link } from 'react-router';
import { manilaDate } from '@/app/dates/clock';
import { directoryPersonName } from '@/app/personNames';
import { EmailText } from '@/app/ui/EmailText';
import { IconButton } from '@/app/ui/IconButton';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import type { RecordColumn } from '@/app/ui/table/RecordTable';
import { ageInYears } from '../recordRules';
import type { Learner } from '../records';

type Copying = (label: string, value: string) => void;

/**
 * The year is added when the record has one, so the profile opens for the year that was listed: id
 * 7 with year 3 gives /students/7?school_year_id=3, without a year /students/7.
 */
export const learnerPath = ({ id, school_year_id }: Learner) =>
  `/students/${id}${school_year_id ? `?school_year_id=${school_year_id}` : ''}`;

/** What the list shows of a learner; a press copies it. */
export function learnerColumns(onCopy: Copying): RecordColumn<Learner>[] {
  // Builds the label and the cell together, so the head of the column and the message after
  // copying use the same word. The result is spread where a column needs more, such as `sorts`.
  const copied = (label: string, textOf: (learner: Learner) => string | null | undefined) => ({
    label,
    cell: (learner: Learner) => <CopiedText label={label} value={textOf(learner)} onCopy={onCopy} />,
  });
  return [
    {
      label: 'Name',
      className: 'learners-page__name',
      sorts: 0,
      cell: (learner) => <LearnerName learner={learner} onCopy={onCopy} />,
    },
    { ...copied('LRN', ({ lrn }) => lrn), sorts: 1 },
    copied('Age', ({ birthdate }) => ageInYears(birthdate, manilaDate())),
    { ...copied('Section', ({ section_name }) => section_name), sorts: 2 },
    { ...copied('Email', ({ email }) => email), className: 'learners-page__email', sorts: 3 },
  ];
}

/**
 * Without a name the link remains, titled 'Open learner profile', and the copy button goes. The
 * button stands beside the link because HTML doesn't allow a button inside one.
 */
function LearnerName({ learner, onCopy }: { learner: Learner; onCopy: Copying }) {
  const name = directoryPersonName(learner);
  return (
    <>
      <Link to={learnerPath(learner)} title={`Open ${name || 'learner'} profile`}>
        <PersonIdentityCell learnerId={learner.id} ready={Boolean(learner.profile_photo_ready)} name={name} />
      </Link>
      {name && (
        <IconButton
          icon={Copy}
          label={`Copy name: ${name}`}
          data-print="hide"
          onClick={() => onCopy('Name', name)}
        />
      )}
    </>
  );
}

type TextProps = { label: string; value: string | null | undefined; onCopy: Copying };

function CopiedText({ label, value, onCopy }: TextProps) {
  // A dash stands for a missing value as well, so neither becomes a button that would copy nothing
  // of use.
  if (!value || value === '—') return '-';
  return (
    <button
      type="button"
      className="plain-button"
      title={`Click to copy ${label}: ${value}`}
      onClick={() => onCopy(label, value)}
    >
      <EmailText address={value} />
    </button>
  );
}
