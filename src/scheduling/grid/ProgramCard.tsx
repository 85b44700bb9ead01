/*
 * Draws one class of the grid as a card: subject, time, dates, teacher, and then the places with
 * their buttons. Position and colours are decided by the caller and arrive as `style` and
 * `colors`; the texts are derived from the merged entry. `actions` serves the card itself for
 * selection and is passed on to CardPlaces for everything that concerns a single occurrence. The
 * card holds no state.
 */
import { Clock, Wifi } from 'lucide-react';
import { type CSSProperties, Fragment } from 'react';
import { Link } from 'react-router';
import { PersonPhoto } from '@/app/ui/PersonPhoto';
import { formatProgramRange } from '../programClock';
import type { ProgramColors } from '../programColors';
import { curriculumKey, entryTeacherId, type ScheduleEntry } from '../programEntries';
import type { MergedScheduleEntry } from '../programGrid';
import { subjectKindBadge } from '../subjectKinds';
import { CardPlaces } from './CardPlaces';
import { teacherColors } from './cardColors';
import { availabilityText, cardDateTexts, cardTooltip } from './cardText';
import './ProgramCard.css';

/** What can be done with the classes of a grid; what isn't given isn't offered. */
export type ProgramActions = {
  /** The viewer may edit and remove the classes of a class program. */
  canManage?: boolean;
  /** The list of rooms is locked to learners and families. */
  roomsLocked?: boolean;
  /**
   * Gets the whole merged card, whereas the three handlers below get one of its source
   * occurrences.
   */
  onSelect?: (entry: MergedScheduleEntry) => void;
  onEdit?: (entry: ScheduleEntry) => void;
  onRemove?: (entry: ScheduleEntry) => void;
  onLocation?: (entry: ScheduleEntry) => void;
};

type Props = {
  entry: MergedScheduleEntry;
  colors: ProgramColors;
  teacherView: boolean;
  style: CSSProperties;
  actions: ProgramActions;
};

export function ProgramCard({ entry, colors, teacherView, style, actions }: Props) {
  const { subject, day, time_start, time_end, is_async, weekly_hours } = entry;
  const time = formatProgramRange(time_start, time_end);
  // Empty for a class that meets all term, and then the paragraph of dates is left out.
  const dates = cardDateTexts(entry);
  // Whether the card looks specialized is read from `colors`, which is why cardColors keeps that
  // flag when it swaps in the teacher's colours.
  const className = [
    'program-card',
    colors.specialized && 'program-card--specialized',
    is_async && 'program-card--async',
  ];
  // The colours go in as custom properties after the caller's `style`, so they win over properties
  // of the same name. The button that selects the card is an empty sibling of the content, since
  // links and other buttons may not be nested inside a button.
  return (
    <article
      className={className.filter(Boolean).join(' ')}
      title={cardTooltip(entry)}
      style={{
        ...style,
        '--card-border': colors.border,
        '--card-background': colors.background,
        '--card-text': colors.text,
      }}
    >
      {actions.onSelect && (
        <button
          type="button"
          className="program-card__open"
          aria-label={`${subject.name || 'Class'}, ${day}, ${time}`}
          onClick={() => actions.onSelect?.(entry)}
        />
      )}
      <header className="program-card__heading">
        <strong>
          <Link to={`/curriculum/${curriculumKey(subject)}?subject=${subject.id ?? ''}`}>{subject.name}</Link>
        </strong>
        <SubjectKind entry={entry} />
      </header>
      <p className="program-card__when">
        <span className="program-card__time">
          <Clock aria-hidden />
          {time}
        </span>
        {subject.code && <span className="program-card__code">{subject.code}</span>}
      </p>
      {is_async && (
        <p>
          <Wifi aria-hidden />
          {` LAS · ASYNC ${weekly_hours || 0}h/week · ${availabilityText(entry)}`}
        </p>
      )}
      {dates.length > 0 && (
        <p className="program-card__dates">
          {dates.map((text, index) => (
            <Fragment key={text}>
              <span>{index < dates.length - 1 ? `${text},` : text}</span>{' '}
            </Fragment>
          ))}
        </p>
      )}
      {!teacherView && <TeacherLine entry={entry} />}
      <CardPlaces entry={entry} teacherView={teacherView} actions={actions} />
    </article>
  );
}

/**
 * The button has no click handler and is out of the tab order; it carries the icon with its
 * tooltip and accessible name.
 */
function SubjectKind({ entry }: { entry: MergedScheduleEntry }) {
  const { label, icon: Icon } = subjectKindBadge(entry.subject);
  return (
    <button
      type="button"
      tabIndex={-1}
      className="program-card__kind"
      title={label}
      aria-label={`${label} subject`}
    >
      <Icon aria-hidden />
    </button>
  );
}

/**
 * Takes the teacher's own colour whatever the card itself is coloured by. Without a teacher it
 * shows "TEACHER TBA" and links with an empty `teacher` parameter.
 */
function TeacherLine({ entry }: { entry: MergedScheduleEntry }) {
  const id = entryTeacherId(entry);
  const name = entry.teacher?.name || 'Teacher TBA';
  // A photo counts as ready unless the entry says otherwise: a missing teacher or flag gives
  // `undefined`, which is not `false`.
  return (
    <p className="program-card__teacher" style={{ color: teacherColors(entry).text }}>
      <PersonPhoto
        type="teacher"
        personId={id}
        ready={entry.teacher?.profile_photo_ready !== false}
        name={name}
        className="program-card__photo"
        iconFallback
      />
      <Link to={`/teachers?teacher=${id ?? ''}`}>{name.toUpperCase()}</Link>
    </p>
  );
}
