import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { finderOf } from '@/app/textSearch';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { FormDialog } from '@/app/ui/FormDialog';
import { Notice } from '@/app/ui/Notice';
import { TextField } from '@/app/ui/TextField';
import { getLmsChoices, type LmsLink, saveLmsLink } from '../api';
import type { Subject } from '../records';

type Props = { subject: Subject; onClose: () => void; onSaved: () => void };

const providers = [
  { value: 'quillet', label: 'Quillet LMS' },
  { value: 'quorlan', label: 'Pendlet / Quorlan LMS' },
] as const;

/** Links a subject with a course of the learning system and the teachers of its examinations. */
export function LmsIntegrationDialog({ subject, onClose, onSaved }: Props) {
  const isLinked = Boolean(subject.lms_integration_enabled);
  const choices = useLoad((signal) => getLmsChoices(subject.id, signal), [subject.id], {
    fallback: 'LMS options could not be loaded.',
  });
  const [provider, setProvider] = useState<'quillet' | 'quorlan'>(subject.lms_provider ?? 'quillet');
  const [course, setCourse] = useState(String(subject.lms_course_id ?? ''));
  const [picked, setPicked] = useState<number[] | null>(null);
  const [search, setSearch] = useState('');
  const { busy, outcome, run } = useOperation();

  const { courses = [], teachers = [], teacher_ids } = choices.data ?? {};
  const chosen = picked ?? teacher_ids ?? subject.lms_teacher_ids?.map(Number) ?? [];
  const matches = finderOf(search);
  const found = teachers.filter(({ name, sections }) =>
    matches(name, ...sections.map((section) => section.name)),
  );

  async function save(link: LmsLink, fallback: string) {
    const isSaved = await run('save', () => saveLmsLink(subject.id, link).then(() => undefined), fallback);
    if (!isSaved) return;
    onSaved();
    onClose();
  }

  const failure = (outcome?.failed && outcome.text) || choices.error;
  return (
    <FormDialog
      size="lg"
      eyebrow="LMS integration"
      title={`${isLinked ? 'Edit' : 'Add'} ${subject.name || 'subject'}`}
      submitLabel={busy ? 'Saving…' : 'Save integration'}
      disabled={busy !== null || choices.loading}
      dismissible={!busy}
      onClose={onClose}
      onSubmit={() =>
        void save(
          {
            provider,
            course_id: course || null,
            teacher_id: chosen[0] ?? null,
            teacher_ids: chosen,
            enabled: true,
          },
          'The LMS integration could not be saved.',
        )
      }
      footer={
        isLinked && (
          <Button
            disabled={busy !== null}
            onClick={() =>
              void save(
                { provider: null, course_id: null, teacher_id: null, teacher_ids: [], enabled: false },
                'The LMS integration could not be disabled.',
              )
            }
          >
            Disable
          </Button>
        )
      }
    >
      {failure && <Notice tone="danger">{failure}</Notice>}
      <div className="form-grid">
        <ChoiceField label="Provider" choices={providers} value={provider} onChange={setProvider} />
        <ChoiceField
          label="Quillet course"
          required={provider === 'quillet'}
          blank="Select a course"
          choices={courses.map(({ id, fullname, name, shortname }) => ({
            value: String(id),
            label: `${fullname || name}${shortname ? ` (${shortname})` : ''}`,
          }))}
          value={course}
          onChange={setCourse}
        />
      </div>
      <fieldset className="form-grid" disabled={busy !== null}>
        <legend>Teachers ({chosen.length} selected)</legend>
        <div className="form-grid__wide">
          <TextField label="Search teachers or sections" type="search" value={search} onChange={setSearch} />
        </div>
        {choices.loading && <p>Loading teachers…</p>}
        {found.map(({ id, name, sections }) => (
          <Checkbox
            key={id}
            value={chosen.includes(id)}
            onChange={() =>
              setPicked(chosen.includes(id) ? chosen.filter((other) => other !== id) : [...chosen, id])
            }
            label={
              <>
                <strong>{name}</strong>
                <small>{sections.map((section) => section.name).join(', ')}</small>
              </>
            }
          />
        ))}
        {!choices.loading && found.length === 0 && (
          <p>
            {teachers.length ? 'No teachers match your search.' : 'No teachers are available in this school.'}
          </p>
        )}
      </fieldset>
    </FormDialog>
  );
}
