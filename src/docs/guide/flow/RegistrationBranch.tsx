/*
 * Draws the registration branch of the chart, as far as the walk has got. First comes the choice
 * of an account type, then its form and the validation outcome; a valid one opens the school
 * review, an approval offers to continue with signing in, and a refusal of either kind leads back
 * to the form. Nothing is stored here: every answer goes out through onChoose, and what is drawn
 * follows from the walk passed in.
 */
import { Archive, CircleCheck, CircleX, FileText, Repeat } from 'lucide-react';
import { Link } from 'react-router';
import { Button } from '@/app/ui/Button';
import type { BranchProps } from './branchProps';
import { FlowConnector } from './FlowConnector';
import { FlowLevel } from './FlowLevel';
import { FlowShape } from './FlowShape';
import { checksOf, registrations, reviews, validations } from './registrationTexts';
import { registrationTitles, type Walk } from './walk';

export function RegistrationBranch({ walk, onChoose }: BranchProps) {
  // The review is tested further down without the choices before it. That rests on the walk being
  // cut as choose does it: a new registration type or validation outcome drops the review that
  // followed, so no stale approval shows.
  const { registration, validation, review } = walk;
  return (
    <>
      <FlowConnector />
      <FlowShape shape="decision" eyebrow="Registration decision" title="Which account is being requested?" />
      <FlowLevel
        title="Choose one registration form"
        label="Registration types"
        choices={registrations}
        chosen={registration}
        onChoose={(type) => onChoose('registration', type)}
      />
      {registration && <Form type={registration} walk={walk} onChoose={onChoose} />}
      {validation === 'invalid' && (
        <Refusal
          icon={CircleX}
          title="Show validation errors"
          detail="Keep the request unsubmitted and return to the registration form"
          again="Correct registration"
          back="Return to the selected registration input"
          onAgain={() => onChoose('validation')}
        />
      )}
      {registration && validation === 'valid' && (
        <>
          <FlowConnector />
          <FlowShape
            icon={Archive}
            eyebrow="Controlled process"
            title="Queue registration for school review"
            detail={checksOf[registration].review}
          />
          <FlowConnector />
          <FlowShape
            shape="decision"
            eyebrow="Approval decision"
            title="Is the registration approved by authorized school personnel?"
          />
          <FlowLevel
            title="School review branches"
            label="Registration review outcomes"
            choices={reviews}
            chosen={review}
            onChoose={(outcome) => onChoose('review', outcome)}
          />
        </>
      )}
      {review === 'approved' && (
        <>
          <FlowConnector />
          <FlowShape
            shape="terminal"
            icon={CircleCheck}
            eyebrow="End"
            title="Account ready for sign in"
            detail="The user may authenticate with the approved role and assigned scope"
          />
          <Button variant="primary" onClick={() => onChoose('entry', 'login')}>
            Continue to sign in
          </Button>
        </>
      )}
      {review === 'rejected' && (
        <Refusal
          icon={FileText}
          title="Show review outcome"
          detail="The applicant corrects the request or contacts the selected school"
          again="Revise registration"
          back="Return to the selected registration form"
          onAgain={() => onChoose('validation')}
        />
      )}
    </>
  );
}

/**
 * The type is the registration without undefined: the caller draws the form only once one is
 * chosen, so the lookups in registrationTitles and checksOf find an entry, and the link leads to
 * /register/student or /register/teacher.
 */
function Form({ type, walk, onChoose }: BranchProps & { type: NonNullable<Walk['registration']> }) {
  // Used as it is in the link, and in lower case inside a phrase: "Student registration" becomes
  // "Complete student registration".
  const title = registrationTitles[type];
  return (
    <>
      <FlowConnector />
      <FlowShape
        shape="input"
        icon={checksOf[type].icon}
        eyebrow="Input / output"
        title={`Complete ${title.toLowerCase()}`}
        detail={checksOf[type].form}
      />
      <Link className="button button--secondary button--md" to={`/register/${type}`}>
        Open {title}
      </Link>
      <FlowConnector />
      <FlowShape
        shape="decision"
        eyebrow="Validation decision"
        title="Does the registration pass all required checks?"
      />
      <FlowLevel
        title="Validation branches"
        label="Registration validation outcomes"
        choices={validations}
        chosen={walk.validation}
        onChoose={(outcome) => onChoose('validation', outcome)}
      />
    </>
  );
}

/**
 * Two dead ends share this form: a failed validation and a rejected review differ only in icon and
 * words.
 */
type RefusalProps = {
  icon: typeof CircleX;
  title: string;
  detail: string;
  again: string;
  back: string;
  /**
   * Both callers take back the validation. After a rejection that also drops the review, which
   * comes later in the order of choices, and leaves the registration type chosen, so the form is
   * still there to correct.
   */
  onAgain: () => void;
};

/** What the applicant reads, and the way back to the form. */
function Refusal({ icon, title, detail, again, back, onAgain }: RefusalProps) {
  return (
    <>
      <FlowConnector />
      <FlowShape shape="document" icon={icon} eyebrow="Output" title={title} detail={detail} />
      <FlowConnector />
      <FlowShape
        shape="terminal"
        icon={Repeat}
        eyebrow="Loop"
        title={again}
        detail={back}
        onClick={onAgain}
      />
    </>
  );
}
