/*
 * Creates a subsection under the same parent name as the section it was opened from. The section's
 * grade, curriculum code and school year decide the curriculum, whose family then picks the
 * specialization field that is checked, the placement choices and the catalog link. The draft
 * begins with the section's room and an empty placement; `save` checks and converts it, and
 * SaveDialog hands the created section on to the owner before the dialog closes.
 */
import { Link } from 'react-router';
import { ShownError } from '@/app/http/reply';
import { useLoad } from '@/app/http/useLoad';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Notice } from '@/app/ui/Notice';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextField } from '@/app/ui/TextField';
import { addSubsection, getDirectoryOptions } from '../api';
import { PlacementChoices } from '../PlacementChoices';
import {
  curriculumOf,
  familyOf,
  hasSpecializations,
  noPlacement,
  type Placement,
  placementIds,
  specializationShortName,
} from '../placement';
import { sectionBaseName, subsectionName } from '../recordRules';
import type { Room, Section } from '../records';

type Props = {
  section: Section;
  rooms: readonly Room[];
  schoolYear?: { label?: string; year_label?: string } | null;
  onClose: () => void;
  onSaved: (subsection: Section) => void;
};

/**
 * The room id is kept as text, the form in which the choice field holds it; an empty text means no
 * room.
 */
type SubsectionDraft = { subsection_name: string; room_id: string; placement: Placement };

/**
 * Read first by the exact curriculum and then by its family, so a curriculum without a label of
 * its own still shows that of its family.
 */
const curricula: Record<string, string> = {
  sshs_als: 'Strengthened SHS ALS',
  k12_als: 'K-12 ALS',
  sshs: 'Strengthened SHS',
  k12: 'K-12 Legacy SHS',
};
/**
 * Used while no options are loaded, so that the form can be drawn at once, without choices.
 */
const noOptions = { tracks: [], strands: [], specializations: [], sshs_specializations: [] };

/** Adds a subsection of Grade 11 or 12 beside the others of its section. */
export function AddSubsectionDialog({ section, rooms, schoolYear, onClose, onSaved }: Props) {
  // The parent's name goes into the title and the preview of the new name. The subsection's own
  // part serves only the notice that the new one is placed beside it, and the notice is left out
  // when there is no such part.
  const base = sectionBaseName(section.section_name);
  const opened = subsectionName(section.section_name);
  // The level goes first; without it, the first digits of the grade's name count, so "Grade 11"
  // gives 11. With neither, the grade is 0.
  const grade = Number(section.grade_level ?? /\d+/.exec(section.grade_name ?? '')?.[0] ?? 0);
  const curriculum = curriculumOf(
    section.curriculum_code,
    grade,
    schoolYear?.year_label ?? schoolYear?.label,
  );
  const family = familyOf(curriculum);
  const loaded = useLoad(getDirectoryOptions, [section.id], {
    fallback: 'Curriculum choices could not be loaded.',
  });
  const options = loaded.data ?? noOptions;

  async function save({ placement, subsection_name, room_id }: SubsectionDraft) {
    // Each family keeps its specialization under a different id, so the check has to look at the
    // one that belongs to this family.
    const id = family === 'sshs' ? placement.specialization_subject_id : placement.specialization_id;
    // A specialization is demanded only where the chosen placement has some to offer. Throwing
    // here comes before the request, so nothing has been written when the user is told.
    if (hasSpecializations(options, placement) && !id) {
      throw new ShownError('Select a valid specialization from the suggestions.');
    }
    // The room goes back from text to a number: "12" becomes 12, while an empty text becomes 0 and
    // so null, meaning no room.
    return addSubsection(section.id, {
      ...placementIds(placement),
      subsection_name: subsection_name.trim(),
      room_id: Number(room_id) || null,
    });
  }

  // Picking a specialization replaces the name with its short name, which can still be edited; a
  // placement change without one leaves the name as typed. Parentheses are stripped because the
  // full name puts this text in a pair of its own: "Cookery (A)" turns into "Cookery A", previewed
  // under "Rizal" as "Rizal (Cookery A)". The handlers stand after the field props so that they
  // replace any handler among those.
  return (
    <SaveDialog
      size="lg"
      eyebrow="Section structure"
      title={`Add subsection under ${base}`}
      submitLabel="Create subsection"
      busyLabel="Creating…"
      fallback="The subsection could not be created."
      keepAs={`subsection beside ${section.id}`}
      record={{ subsection_name: '', room_id: String(section.room_id ?? ''), placement: noPlacement }}
      save={save}
      onSaved={(created) => {
        onSaved(created);
        onClose();
      }}
      onClose={onClose}
      footer={
        <small>
          The adviser, grade, and school year are inherited. Curriculum placement belongs to this subsection.
        </small>
      }
    >
      {(field, { draft, change }) => (
        <>
          <div className="form-grid__wide">
            <p>
              Parent section <strong>{base}</strong> ·{' '}
              {[
                section.grade_name || `Grade ${grade}`,
                curricula[curriculum] ?? curricula[family],
                section.adviser_name || 'Assigned adviser',
              ].join(' · ')}
            </p>
            {opened && (
              <Notice>
                You opened the {opened} subsection. The new subsection will be created beside it under {base}.
              </Notice>
            )}
            <p>
              {family === 'sshs' ? 'Strengthened SHS curriculum' : 'K-12 curriculum'} ·{' '}
              <Link to={`/curriculum/${family}`}>Open curriculum catalog</Link>
            </p>
            {loaded.error && <Notice tone="danger">{loaded.error}</Notice>}
          </div>
          <PlacementChoices
            required
            grade={grade}
            family={family}
            options={options}
            hint="Search by specialization code or name, then select a suggested option."
            placement={draft.placement}
            onChange={(placement, specialization) =>
              change({
                placement,
                ...(specialization && { subsection_name: specializationShortName(specialization) }),
              })
            }
          />
          <TextField
            label="Subsection / specialization name"
            required
            maxLength={100}
            placeholder="e.g. Computer Programming, Cookery, STEM"
            hint={`The saved section will be named “${base} (${draft.subsection_name.trim() || 'Subsection'})”.`}
            {...field('subsection_name')}
            onChange={(text) => change({ subsection_name: text.replace(/[()]/g, '') })}
          />
          <ChoiceField
            label="Assigned room"
            hint="The current section room is selected by default when available."
            blank="Inherit later / no room"
            choices={rooms.map(({ id, room_name, building }) => ({
              value: String(id),
              label: building ? `${room_name} — ${building}` : room_name,
            }))}
            {...field('room_id')}
          />
        </>
      )}
    </SaveDialog>
  );
}
