/*
 * Draws the line with a section's name, its state and the button that toggles it. While one
 * section is being saved, its button is busy and those of the others are disabled, so a second
 * change can't start from them.
 */
import { useEffect, useRef } from 'react';
import { Button } from '@/app/ui/Button';
import { type DashboardSection, type DashboardSections, dashboardSections } from './sections';
import './SectionControl.css';

type Props = { section: DashboardSection; sections: DashboardSections };

function loadingRule(section: DashboardSection, shown: boolean): string {
  // The workspace has a wording of its own, as it stands for the whole dashboard.
  if (section !== 'workspace')
    return shown ? 'records load while this section is open.' : 'show to load records.';
  return shown
    ? 'dashboard records load while this section is open.'
    : 'dashboard records will load only when shown.';
}

/** The low line with which the user hides a part of the page or brings it back. */
export function SectionControl({ section, sections }: Props) {
  const button = useRef<HTMLButtonElement>(null);
  // A section without a saved value counts as hidden.
  const shown = sections.sections[section] === true;
  const title = dashboardSections[section];
  const action = shown ? 'Hide section' : 'Show section';
  const { pressed, saving } = sections;

  // Toggling can replace this line with a new one elsewhere on the page, and the focus then falls
  // back to the body. The new line for the pressed section clears the mark and takes the focus,
  // but not if the user has already moved it.
  useEffect(() => {
    if (pressed.current !== section) return;
    pressed.current = null;
    if (document.activeElement === document.body) button.current?.focus();
  }, [pressed, section]);

  return (
    <div className="section-control" data-print="hide">
      <div className="section-control__line">
        <p>
          <strong>{title}</strong>{' '}
          <span>
            {shown ? 'Shown' : 'Hidden'}
            <span className="section-control__rule"> · {loadingRule(section, shown)}</span>
          </span>
        </p>
        <Button
          ref={button}
          variant="quiet"
          size="sm"
          aria-label={`${action}: ${title}`}
          busy={saving === section}
          disabled={Boolean(saving) && saving !== section}
          onClick={() => sections.toggle(section)}
        >
          {action}
        </Button>
      </div>
    </div>
  );
}
