import { MapPin, Pencil, Trash2, UserRound } from 'lucide-react';
import { Link } from 'react-router';
import { IconButton } from '@/app/ui/IconButton';
import { entrySectionName, type ScheduleEntry, sectionBaseLabel } from '../programEntries';
import type { MergedScheduleEntry } from '../programGrid';
import { isSpecializedProgramSubject } from '../subjectKinds';
import { noRoomNeeded } from './cardText';
import type { ProgramActions } from './ProgramCard';

type Props = { entry: MergedScheduleEntry; teacherView: boolean; actions: ProgramActions };

/** Who comes, and where: a line for each occurrence of a specialized subject, else one for the whole card. */
export function CardPlaces({ entry, teacherView, actions }: Props) {
  const [first = entry, ...others] = entry.source_entries;
  const specialized = isSpecializedProgramSubject(entry.subject);
  const mayEdit = Boolean(actions.canManage) && !teacherView;
  if (specialized && others.length > 0) {
    return entry.source_entries.map((source) => {
      const section = entrySectionName(source) || 'Class / subsection';
      return (
        <div className="program-card__place" key={source.id}>
          <Audience name={section} />
          <Room entry={source} locked={actions.roomsLocked} />
          <PlaceActions
            entry={source}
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
  const subject = entry.subject.name ?? '';
  return (
    <div className="program-card__place">
      {(teacherView || specialized) && <Audience name={teacherView ? sectionBaseLabel(section) : section} />}
      {specialized ? (
        <Room entry={first} locked={actions.roomsLocked} />
      ) : (
        // A regular class meets where its section does; a room of its own is in the tooltip.
        <span>
          <MapPin aria-hidden />
          {sectionBaseLabel(section)}
        </span>
      )}
      <PlaceActions
        entry={first}
        actions={actions}
        mayEdit={mayEdit && !entry.is_async}
        labels={[
          ['Update room / location', `Update room or location for ${subject}`],
          ['Edit schedule', `Edit ${subject} schedule`],
          ['Remove schedule', `Remove ${subject} schedule`],
        ]}
      />
    </div>
  );
}

function Audience({ name }: { name: string }) {
  return (
    <span>
      <UserRound aria-hidden />
      {name}
    </span>
  );
}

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
  entry: ScheduleEntry;
  actions: ProgramActions;
  mayEdit: boolean;
  labels: [location: ActionLabel, edit: ActionLabel, remove: ActionLabel];
};

function PlaceActions({ entry, actions, mayEdit, labels }: PlaceActionsProps) {
  const { onLocation, onEdit, onRemove } = actions;
  const [location, edit, remove] = labels;
  const offered = [
    { icon: MapPin, label: location, run: entry.can_update_location ? onLocation : undefined },
    { icon: Pencil, label: edit, run: mayEdit ? onEdit : undefined },
    { icon: Trash2, label: remove, run: mayEdit ? onRemove : undefined, danger: true },
  ].filter(({ run }) => run);
  if (offered.length === 0) return null;
  return (
    <span className="program-card__actions">
      {offered.map(({ icon, label: [tooltip, name = tooltip], run, danger }) => (
        <IconButton
          key={tooltip}
          icon={icon}
          size="sm"
          label={name}
          title={tooltip}
          className={danger ? 'program-card__danger' : ''}
          onClick={() => run?.(entry)}
        />
      ))}
    </span>
  );
}
