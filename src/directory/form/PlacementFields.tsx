/*
 * Lets the user pick the curriculum of a section and then its place within it. The code in the
 * draft decides the family, and the family decides the notice, the catalog link and what
 * PlacementChoices works with. Nothing is stored here: each pick leaves through onChange as draft
 * fields, and the next draft sets the controls.
 */
import { Link } from 'react-router';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Notice } from '@/app/ui/Notice';
import { PlacementChoices } from '../PlacementChoices';
import { familyOf, hasFormerCurriculum, noPlacement, type Placement } from '../placement';
import type { DirectoryFormOptions } from './options';
import { type Draft, placementOf, textOf } from './recordDraft';

type Props = {
  grade: number;
  draft: Draft;
  options: DirectoryFormOptions;
  onChange: (fields: Draft) => void;
};

const curricula = [
  { value: 'k12', label: 'K-12 (Grade 12 · current school year)' },
  { value: 'sshs', label: 'Strengthened SHS' },
  { value: 'k12_als', label: 'K-12 ALS (Grade 12 · current school year)' },
  { value: 'sshs_als', label: 'Strengthened SHS ALS' },
];
/** As sections of former years have them. */
const formerCurricula: Record<string, string> = { k12: 'K-12', k12_als: 'K-12 ALS' };

/** Where a section of Grade 11 or 12 stands in its curriculum. */
export function PlacementFields({ grade, draft, options, onChange }: Props) {
  const hasFormer = hasFormerCurriculum(grade, options.schoolYear);
  // A draft without a code is shown with this default, which enters the draft only when the user
  // picks a curriculum.
  const code = textOf(draft.curriculum_code) || (hasFormer ? 'k12' : 'sshs');
  const family = familyOf(code);
  const offered = curricula.filter(({ value }) => hasFormer || familyOf(value) === 'sshs');
  // A code that isn't offered is put in front as an extra choice, so that the field can still show
  // it. With hasFormer false, a draft of k12 reads "K-12", without the words on the current school
  // year; a code that has no name here is shown as it is.
  const held = offered.some(({ value }) => value === code)
    ? []
    : [{ value: code, label: formerCurricula[code] ?? code }];

  // The text of a specialization goes whole into the name and the code is emptied, or placementOf
  // would pair the old code with the new text. The fields of `also` are spread last, so they win.
  function change(next: Placement, also: Draft = {}) {
    const { specialization, ...ids } = next;
    onChange({ ...ids, specialization_code: '', specialization_name: specialization, ...also });
  }

  return (
    <>
      <div className="form-grid__wide">
        <Notice
          title={family === 'sshs' ? 'Strengthened SHS curriculum placement' : 'K-12 curriculum placement'}
        >
          <Link to={`/curriculum/${family}`}>Open curriculum catalog</Link>
        </Notice>
      </div>
      <ChoiceField
        label="Curriculum"
        required
        choices={[...held, ...offered]}
        value={code}
        onChange={(curriculum_code) => change(noPlacement, { curriculum_code })}
      />
      <PlacementChoices
        grade={grade}
        family={family}
        options={options}
        hint="A section may use this placement directly without creating a subsection."
        placement={placementOf(draft)}
        onChange={(next) => change(next)}
      />
    </>
  );
}
