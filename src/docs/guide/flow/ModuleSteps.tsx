/*
 * Unfolds the steps of one module for one role, a card at a time. The mode of the role in the
 * module gives both the label and the shape of the cards; steps up to revealed are drawn as taken,
 * and the one after them as an invitation to go on. When none is left, the branch ends with a
 * closing shape and either a link to the module or what it takes to open it. How far it is
 * unfolded is kept by the caller, so a press goes out through onReveal.
 */
import { ArrowDown, CircleCheck, Play } from 'lucide-react';
import { Fragment } from 'react';
import { Link } from 'react-router';
import type { DocumentedRole } from '../catalogue/documentedRoles';
import { furtherNeed } from '../catalogue/furtherNeeds';
import type { CatalogueModule } from '../catalogue/moduleCatalogue';
import { roleModeLabels, roleModuleMode, roleModuleSteps } from '../catalogue/projection';
import { FlowCard } from './FlowCard';
import { FlowConnector } from './FlowConnector';
import { FlowShape } from './FlowShape';
import { shapeOfMode } from './shapeOfMode';

type Props = {
  role: DocumentedRole;
  module: CatalogueModule;
  /** The last step in sight, from 0; -1 before the first. */
  revealed: number;
  /**
   * Gets the index wanted as the last in sight, so pressing an earlier card asks to fold those
   * after it.
   */
  onReveal: (step: number) => void;
};

/** What one does in a module, step by step, and the way into it. */
export function ModuleSteps({ role, module, revealed, onReveal }: Props) {
  const mode = roleModuleMode(role, module);
  const label = roleModeLabels[mode];
  const shape = shapeOfMode[mode];
  const steps = roleModuleSteps(role, module);
  // Also the number of cards already drawn. With revealed at -1 it is 0, so the slice is empty and
  // steps[0] is on offer; with three steps and revealed at 2, steps[3] is undefined and the end is
  // drawn.
  const next = revealed + 1;
  const nextStep = steps[next];
  // The reader is an administrator, whichever role is being walked through.
  const readerNeeds = furtherNeed('admin', module.route);
  return (
    <>
      {steps.slice(0, next).map((step, index) => (
        <Fragment key={step}>
          <FlowConnector />
          <FlowCard
            shape={shape}
            icon={index === 0 ? Play : CircleCheck}
            eyebrow={`${label} · ${index + 1} of ${steps.length}`}
            title={step}
            detail={`Continue as ${role.title} inside the assigned school and record scope.`}
            visited={index < revealed}
            selected={index === revealed}
            onClick={() => onReveal(index)}
          />
        </Fragment>
      ))}
      <FlowConnector />
      {nextStep ? (
        <FlowCard
          next
          shape={shape}
          icon={next === 0 ? Play : ArrowDown}
          eyebrow={`Next ${label.toLowerCase()} step · ${next + 1}`}
          title={nextStep}
          detail="Select this shape to extend only this workflow branch."
          onClick={() => onReveal(next)}
        />
      ) : (
        <>
          <FlowShape
            shape="terminal"
            icon={CircleCheck}
            eyebrow="End"
            title="Role-scoped flow complete"
            detail={
              mode === 'view'
                ? 'The record remains unchanged in the linked learner scope'
                : 'The module refreshes inside the authenticated scope'
            }
          />
          {readerNeeds ? (
            <p className="flow-closed">
              {module.title} opens {readerNeeds}
            </p>
          ) : (
            <Link className="button button--primary button--md" to={module.route}>
              Open {module.title}
            </Link>
          )}
        </>
      )}
    </>
  );
}
