/*
 * Shows who a learner is: photo, class, number, status, badges and how complete the profile is.
 * Those who may edit the learner can also upload a school photo. An upload is cropped, sent, and
 * then written into the page's learner record through change, which gives the photo here its new
 * version without another load.
 */
import { ImageUp } from 'lucide-react';
import { type ChangeEvent, useRef } from 'react';
import { manilaDate, nowIso } from '@/app/dates/clock';
import type { RequestScope } from '@/app/http/apiClient';
import type { Loaded } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { cropToSquareJpeg } from '@/app/ui/cropToSquareJpeg';
import { LearnerPhoto } from '@/app/ui/LearnerPhoto';
import { ProfileCompletionCard } from '@/app/ui/ProfileCompletionCard';
import type { LearnerHealthBundle } from '@/health/records';
import { begunTerms } from '@/health/termRecords';
import { learnerCompletion } from '../learnerCompletion';
import { SectionLabel } from '../SectionLabel';
import { uploadSchoolPhoto } from './api';
import { badgesOf } from './badges';
import type { ProfileLearner } from './records';
import { labelFromKey } from './texts';
import './LearnerBand.css';

type Props = {
  learner: ProfileLearner;
  name: string;
  /**
   * Names the school and school year that the photo upload is sent with.
   */
  scope: RequestScope;
  /** Absent for those who may not know it. */
  health?: Pick<LearnerHealthBundle, 'history' | 'term_windows'> | null;
  /** A phone shows only who it is: the work below comes first. */
  brief: boolean;
  /**
   * Alters the learner already loaded; the type is taken from the loader so that both stay in
   * step.
   */
  change: Loaded<ProfileLearner>['change'];
};

/** Who the learner is, at a glance. */
export function LearnerBand({ learner, name, scope, health, brief, change }: Props) {
  // The server may send can_edit as something other than a boolean, so it goes through Boolean
  // before it decides on markup; a bare 0 would be printed by React.
  const { id, can_edit, grade_level, section_name, lrn, enrollment_status } = learner;
  // Completion counts the health history only against terms that have begun by today's date in
  // Manila. Health may be missing here, and then its history is passed on as undefined.
  return (
    <section className={`learner-band ${brief ? 'learner-band--brief' : ''}`.trim()} aria-label="Learner">
      <LearnerPhoto
        className="learner-band__photo"
        studentId={id}
        ready={Boolean(learner.profile_photo_ready)}
        name={name}
        version={learner.school_photo_updated_at}
      />
      <div className="learner-band__text">
        <p>
          Grade {grade_level ?? '—'} · <SectionLabel name={section_name} />
        </p>
        <p>
          LRN {lrn || 'not recorded'} · {labelFromKey(enrollment_status || 'enrolled')}
        </p>
        <ul className="learner-band__badges" aria-label="Badges">
          {badgesOf(learner).map(({ text, tone }) => (
            <li key={text}>
              <Badge tone={tone}>{text}</Badge>
            </li>
          ))}
        </ul>
        {Boolean(can_edit) && <SchoolPhoto learner={id} scope={scope} change={change} />}
      </div>
      <ProfileCompletionCard
        compact
        editPath={can_edit ? `/students?edit=${id}` : undefined}
        fields={learnerCompletion(learner, health?.history, begunTerms(health, manilaDate()))}
      />
    </section>
  );
}

/**
 * Here learner is the id alone, unlike the record of the same name in the band.
 */
type PhotoProps = { learner: number; scope: RequestScope; change: Loaded<ProfileLearner>['change'] };

/**
 * The file input is hidden and the button clicks it through the ref, so the input must stay
 * mounted for the button to work.
 */
function SchoolPhoto({ learner, scope, change }: PhotoProps) {
  const input = useRef<HTMLInputElement>(null);
  const { busy, outcome, run } = useOperation();

  // Runs after a file is picked; everything up to the early return happens at once, the rest
  // inside the operation.
  function send({ target }: ChangeEvent<HTMLInputElement>) {
    // The file is taken before the input is cleared, since clearing also empties its list of
    // files.
    const file = target.files?.[0];
    // The same file can be chosen again.
    target.value = '';
    // A picker closed without a choice leaves nothing to send.
    if (!file) return;
    void run('photo', async () => {
      // Cropping comes inside the operation, so the button is already busy while a large picture
      // is being worked on.
      const photo = await cropToSquareJpeg(file);
      // When the server gives no time of its own, the present one stands in, so the photo still
      // gets a new version.
      const school_photo_updated_at = (await uploadSchoolPhoto(learner, photo, scope)) ?? nowIso();
      // Reached only after the upload has succeeded; a failure before it leaves the record as it
      // was. Spreading the current record keeps changes made meanwhile.
      change((was) => ({ ...was, profile_photo_ready: true, school_photo_updated_at }));
      return 'School display photo saved. The learner’s attendance selfie remains unchanged.';
    });
  }

  return (
    <div className="learner-band__upload" data-print="hide">
      <input
        ref={input}
        type="file"
        hidden
        accept="image/jpeg,image/png,image/webp"
        aria-label="School photo"
        onChange={send}
      />
      <Button size="sm" icon={ImageUp} busy={busy !== null} onClick={() => input.current?.click()}>
        {busy ? 'Uploading photo…' : 'Upload school photo'}
      </Button>
      <span role="status">{outcome?.text}</span>
    </div>
  );
}
