/*
 * Lays out who attends a card's class and where, with the buttons that change a single occurrence.
 * A specialized subject with several occurrences gets a line and its own buttons for each; other
 * cards get one line, followed by a row of buttons per occurrence when the first section has more
 * than one. Handlers come down in `actions`, and PlaceActions hands them the source occurrence
 * instead of the merged card, so a change applies to the record whose button was pressed.
 */
import { MapPin, Pencil, Trash2, UserRound } from 'lucide-react';
import { Link } from 'react-router';
import { IconButton } from '@/app/ui/IconButton';
import { entrySectionName, plannedDates, type ScheduleEntry, sectionBaseLabel } from '../programEntries';
import type { MergedScheduleEntry } from '../programGrid';
import { isSpecializedProgramSubject } from '../subjectKinds';
import { noRoomNeeded, shortDatesText } from './cardText';
import type { ProgramActions } from './ProgramCard';

type Props = { entry: MergedScheduleEntry; teacherView: boolean; actions: ProgramActions };

/** Who comes, and where: a line for each occurrence of a specialized subject, else one for the whole card. */
export function CardPlaces({ entry, teacherView, actions }: Props) {
  // The merged card is itself a ScheduleEntry, so it stands in as `first` when `source_entries` is
  // empty.
  const [first = entry, ...others] = entry.source_entries;
  const specialized = isSpecializedProgramSubject(entry.subject);
  // A teacher's program offers no editing or removal, even to a manager. The location button
  // doesn't depend on this: it follows `can_update_location` of the occurrence.
  const mayEdit = Boolean(actions.canManage) && !teacherView;
  if (specialized && others.length > 0) {
    // What all have in common stands above them.
    const areAlike = new Set(entry.source_entries.map(plannedText)).size === 1;
    return entry.source_entries.map((source) => {
      const section = entrySectionName(source) || 'Class / subsection';
      // An empty text leaves the dates out of both the line and the button names. Two sections
      // that are both planned for Oct 12–16 show none here; if one of them has Oct 26 – Nov 6
      // instead, each line shows its own.
      const dates = areAlike ? '' : plannedText(source);
      return (
        <div className="program-card__place" key={source.id}>
          <Audience name={section} />
          <Room entry={source} locked={actions.roomsLocked} />
          {dates && <span>{dates}</span>}
          <PlaceActions
            entry={source}
            dates={dates}
            actions={actions}
            mayEdit={mayEdit}
            labels={[
              [`Update ${section} location`],
              [`Edit ${section} schedule`],
              [`Remove ${section} schedule`],
            ]}
          />
        </div>
      );
    });
  }
  const section = entrySectionName(first) || entry.section_names.join(', ');
  // Shared by the single row and the rows per occurrence below. Mode is part of the merge key, so
  // the card's `is_async` holds for all its occurrences; it takes away editing and removal but not
  // the location button.
  const regular = { actions, mayEdit: mayEdit && !entry.is_async, labels: labelsOf(entry) };
  // What is different for some days only is changed by itself.
  const ofSection = others.filter((other) => entrySectionName(other) === entrySectionName(first));
  // Once the section has further occurrences, `first` moves from the place line into the list, so
  // that each row of buttons says what it changes. The room is named only where rooms differ, as
  // in "Gym · Oct 12–16".
  return (
    <>
      <div className="program-card__place">
        {(teacherView || specialized) && (
          <Audience name={teacherView ? sectionBaseLabel(section) : section} />
        )}
        {specialized ? (
          <Room entry={first} locked={actions.roomsLocked} />
        ) : (
          // A regular class meets where its section does; a room of its own is in the tooltip.
          <span>
            <MapPin aria-hidden />
            {sectionBaseLabel(section)}
          </span>
        )}
        {ofSection.length === 0 && <PlaceActions entry={first} {...regular} />}
      </div>
      {ofSection.length > 0 &&
        [first, ...ofSection].map((source) => (
          <PlaceActions key={source.id} entry={source} dates={plannedText(source)} {...regular}>
            {[entry.has_multiple_locations && (source.room || 'Room TBA'), plannedText(source)]
              .filter(Boolean)
              .join(' · ')}
          </PlaceActions>
        ))}
    </>
  );
}

/**
 * Empty for a plan that is open at both ends. CardPlaces also compares these texts, so plans count
 * as alike when they read alike.
 */
const plannedText = (source: ScheduleEntry) => shortDatesText(plannedDates(source));

function labelsOf({ subject }: MergedScheduleEntry): PlaceActionsProps['labels'] {
  const name = subject.name ?? '';
  return [
    ['Update room / location', `Update room or location for ${name}`],
    ['Edit schedule', `Edit ${name} schedule`],
    ['Remove schedule', `Remove ${name} schedule`],
  ];
}

function Audience({ name }: { name: string }) {
  return (
    <span>
      <UserRound aria-hidden />
      {name}
    </span>
  );
}

/**
 * Asynchronous classes and locked rooms get plain text. A physical class without a room still
 * links to the list of rooms, with an empty `room` parameter; encoding keeps a name such as "Room
 * 1" in one piece as "Room%201".
 */
function Room({ entry: { is_async, room }, locked }: { entry: ScheduleEntry; locked?: boolean }) {
  const name = is_async ? noRoomNeeded : room || 'Room TBA';
  return (
    <span>
      <MapPin aria-hidden />
      {is_async || locked ? name : <Link to={`/rooms?room=${encodeURIComponent(room ?? '')}`}>{name}</Link>}
    </span>
  );
}

/** A tooltip, and the accessible name when that says more. */
type ActionLabel = [tooltip: string, name?: string];

type PlaceActionsProps = {
  /**
   * Handed to the handlers as it is; its `can_update_location` decides on the location button.
   */
  entry: ScheduleEntry;
  /** Of an occurrence that has others beside it. */
  dates?: string;
  actions: ProgramActions;
  mayEdit: boolean;
  /**
   * Taken apart by position, so the order matters. The tooltips are also the React keys of the
   * buttons and must differ from each other.
   */
  labels: [location: ActionLabel, edit: ActionLabel, remove: ActionLabel];
  /** What they change, where that isn't said beside them. */
  children?: string;
};

function PlaceActions({ entry, dates, actions, mayEdit, labels, children }: PlaceActionsProps) {
  const { onLocation, onEdit, onRemove } = actions;
  const [location, edit, remove] = labels;
  // A button needs both the permission and a handler from the page. With `mayEdit` false and
  // `can_update_location` true, the pin alone remains, provided that `onLocation` was given.
  const offered = [
    { icon: MapPin, label: location, run: entry.can_update_location ? onLocation : undefined },
    { icon: Pencil, label: edit, run: mayEdit ? onEdit : undefined },
    { icon: Trash2, label: remove, run: mayEdit ? onRemove : undefined, danger: true },
  ].filter(({ run }) => run);
  // Without a button the whole row goes, the text in `children` included.
  if (offered.length === 0) return null;
  return (
    <span className="program-card__actions">
      {children && <span>{children}</span>}
      {offered.map(({ icon, label: [tooltip, name = tooltip], run, danger }) => (
        <IconButton
          key={tooltip}
          icon={icon}
          size="sm"
          label={dates ? `${name}, ${dates}` : name}
          title={tooltip}
          className={danger ? 'program-card__danger' : ''}
          onClick={() => run?.(entry)}
        />
      ))}
    </span>
  );
}
