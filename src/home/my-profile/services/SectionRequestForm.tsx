/*
 * Lets a learner pick a section, then a subsection of it, and hands the chosen id to onAsk. The
 * same callback withdraws a waiting request, by asking for the section the learner is already in.
 * The choice is local state; the enrollment decides what can be picked and which buttons show.
 */
import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Notice } from '@/app/ui/Notice';
import { useUnsavedPart } from '@/app/ui/unsavedParts';
import { useRest } from '@/app/ui/useRest';
import type { OwnEnrollment } from './api';
import './ServicePanels.css';

type Props = {
  enrollment: OwnEnrollment;
  busy: boolean;
  /** How the last request ended. */
  message?: string;
  /**
   * Gets the numeric section id; the learner's own id stands for a withdrawal.
   */
  onAsk: (section: number) => void;
};

export function SectionRequestForm({ enrollment, busy, message, onAsk }: Props) {
  const { current, section_groups, pending_request } = enrollment;
  // Read once, at mount. A later enrollment doesn't move the choice, so the caller has to mount a
  // new form for that. Without a current section both fields start blank.
  const [chosen, choose] = useState({
    base: current?.base_name ?? '',
    section: String(current?.section_id ?? ''),
  });
  // A blank choice is not taken for the own section: Number('') is 0, and without a current
  // section the right side is undefined.
  const isOwn = Number(chosen.section) === current?.section_id;
  useUnsavedPart(chosen.section !== '' && !isOwn);
  // Going back to the own section means something only while a request waits; otherwise there is
  // nothing to send.
  const withdraws = isOwn && pending_request !== null;
  // The second press on what has sent the request could withdraw it.
  useRest(withdraws);
  // An unknown or blank name gives an empty list. Choosing a section with the single place 12 sets
  // the subsection to "12" at once; with places 12 and 13 it goes blank, so an id of the former
  // section can't be sent.
  const placesOf = (base: string) => section_groups.find(({ name }) => name === base)?.sections ?? [];

  // `busy` covers both actions, so isOwn tells which button shows the progress: the submit button
  // for another section, the withdraw button for the own one.
  return (
    <form
      className="section-request"
      onSubmit={(event) => {
        event.preventDefault();
        onAsk(Number(chosen.section));
      }}
    >
      <fieldset className="form-grid" disabled={busy}>
        <ChoiceField
          label="Section"
          blank="Select section"
          choices={section_groups.map(({ name }) => ({ value: name, label: name }))}
          value={chosen.base}
          onChange={(base) => {
            const [only, ...others] = placesOf(base);
            choose({ base, section: only && others.length === 0 ? String(only.id) : '' });
          }}
        />
        <ChoiceField
          label="Subsection"
          blank="Select subsection"
          choices={placesOf(chosen.base).map(({ id, subsection }) => ({
            value: String(id),
            label: subsection || 'Whole section',
          }))}
          value={chosen.section}
          disabled={!chosen.base}
          onChange={(section) => choose({ ...chosen, section })}
        />
      </fieldset>
      <div className="section-request__buttons">
        <Button type="submit" variant="primary" busy={busy && !isOwn} disabled={!chosen.section || isOwn}>
          {busy && !isOwn
            ? 'Submitting request…'
            : pending_request
              ? 'Update request'
              : 'Request section change'}
        </Button>
        {withdraws && (
          <Button busy={busy} onClick={() => onAsk(Number(chosen.section))}>
            Withdraw request
          </Button>
        )}
      </div>
      {message && <Notice tone="success">{message}</Notice>}
    </form>
  );
}
