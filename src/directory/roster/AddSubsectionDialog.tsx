import { useState } from 'react';
import { Link } from 'react-router';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { FormDialog } from '@/app/ui/FormDialog';
import { Notice } from '@/app/ui/Notice';
import { TextField } from '@/app/ui/TextField';
import { addSubsection, getDirectoryOptions } from '../api';
import { PlacementChoices } from '../PlacementChoices';
import {
  curriculumOf,
  familyOf,
  hasSpecializations,
  noPlacement,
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

const curricula: Record<string, string> = {
  sshs_als: 'Strengthened SHS ALS',
  k12_als: 'K-12 ALS',
  sshs: 'Strengthened SHS',
  k12: 'K-12 Legacy SHS',
};
const noOptions = { tracks: [], strands: [], specializations: [], sshs_specializations: [] };

/** Adds a subsection of Grade 11 or 12 beside the others of its section. */
export function AddSubsectionDialog({ section, rooms, schoolYear, onClose, onSaved }: Props) {
  const base = sectionBaseName(section.section_name);
  const opened = subsectionName(section.section_name);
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

  const [name, setName] = useState('');
  const [room, setRoom] = useState(String(section.room_id ?? ''));
  const [placement, setPlacement] = useState(noPlacement);
  const [problem, setProblem] = useState('');
  const { busy, outcome, run } = useOperation();
  const failure = problem || (outcome?.failed && outcome.text) || loaded.error;

  async function save() {
    const id = family === 'sshs' ? placement.specialization_subject_id : placement.specialization_id;
    const isUnknown = hasSpecializations(options, placement) && !id;
    setProblem(isUnknown ? 'Select a valid specialization from the suggestions.' : '');
    if (isUnknown) return;
    let created: Section | undefined;
    const isSaved = await run(
      'save',
      async () => {
        created = await addSubsection(section.id, {
          ...placementIds(placement),
          subsection_name: name.trim(),
          room_id: Number(room) || null,
        });
      },
      'The subsection could not be created.',
    );
    if (!isSaved || !created) return;
    onSaved(created);
    onClose();
  }

  return (
    <FormDialog
      size="lg"
      eyebrow="Section structure"
      title={`Add subsection under ${base}`}
      submitLabel={busy ? 'Creating…' : 'Create subsection'}
      disabled={busy !== null}
      dismissible={!busy}
      onClose={onClose}
      onSubmit={() => void save()}
      footer={
        <small>
          The adviser, grade, and school year are inherited. Curriculum placement belongs to this subsection.
        </small>
      }
    >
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
      {failure && <Notice tone="danger">{failure}</Notice>}
      <fieldset className="form-grid" disabled={busy !== null}>
        <PlacementChoices
          required
          grade={grade}
          family={family}
          options={options}
          hint="Search by specialization code or name, then select a suggested option."
          placement={placement}
          onChange={(next, specialization) => {
            setPlacement(next);
            if (specialization) setName(specializationShortName(specialization));
          }}
        />
        <TextField
          label="Subsection / specialization name"
          required
          maxLength={100}
          placeholder="e.g. Computer Programming, Cookery, STEM"
          hint={`The saved section will be named “${base} (${name.trim() || 'Subsection'})”.`}
          value={name}
          onChange={(text) => setName(text.replace(/[()]/g, ''))}
        />
        <ChoiceField
          label="Assigned room"
          hint="The current section room is selected by default when available."
          blank="Inherit later / no room"
          choices={rooms.map(({ id, room_name, building }) => ({
            value: String(id),
            label: building ? `${room_name} — ${building}` : room_name,
          }))}
          value={room}
          onChange={setRoom}
        />
      </fieldset>
    </FormDialog>
  );
}
