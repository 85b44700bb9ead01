/*
 * Lets someone choose attendance or grade evidence and look at it before saving. The selection
 * goes into the draft at once, but the evidence loads on request: the preview button marks the
 * present draft as asked for, and that enables the load. After a further change the marked draft
 * is no longer the present one, so loading is off until the next request.
 */
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { Notice } from '@/app/ui/Notice';
import { previewAnecdotalEvidence } from '../api';
import { AnecdotalEvidenceSection } from '../evidence/AnecdotalEvidenceSection';
import { EvidenceSelector } from '../evidence/EvidenceSelector';
import { FormPartHeader, type FormPartProps } from './FormPart';
import { subjectsOf } from './pickLists';

type Props = FormPartProps & { schoolId?: number | null };

/** What the school's records add to the report, and how that will look. */
export function EvidenceFields({ options, edited, draft, change, schoolId }: Props) {
  const { school_year_id, section_id, student_ids, evidence_selection } = draft;
  // Each change makes another draft: what was asked for the former one no longer counts.
  const [asked, setAsked] = useState<typeof draft | null>(null);
  // Nothing loads at first, as `asked` starts as null. `asked === draft` compares the objects and
  // not their contents, so the draft has to stay the same object between renders for a preview to
  // load.
  const {
    data: evidence,
    loading,
    error,
    reload,
  } = useLoad(
    (signal) =>
      previewAnecdotalEvidence(
        {
          school_year_id,
          school_id: schoolId,
          section_id,
          student_ids,
          evidence_selection,
          record_id: edited?.id,
        },
        signal,
      ),
    [JSON.stringify(draft)],
    { enabled: asked === draft, fallback: 'Evidence could not be loaded.' },
  );

  const section = options.sections.find(({ id }) => id === section_id);
  // Asking again for an unchanged draft takes `reload`, since setting `asked` to the same object
  // changes no state. A preview needs a class and at least one learner.
  return (
    <>
      <FormPartHeader
        title="Attach learner evidence"
        description="Select attendance dates or failing subjects from the class records."
      />
      <EvidenceSelector
        selection={evidence_selection}
        onChange={(selection) => change({ evidence_selection: selection })}
        subjects={subjectsOf(options, section)}
        signatories={options.signatory_options}
        onPreview={() => (asked === draft ? void reload() : setAsked(draft))}
        previewing={loading}
        ready={Boolean(section_id) && student_ids.length > 0}
      />
      <div className="form-grid__wide">
        {error && <Notice tone="danger">{error}</Notice>}
        <AnecdotalEvidenceSection evidence={evidence} learners={edited?.learners ?? options.students} />
      </div>
    </>
  );
}
