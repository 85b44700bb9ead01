/*
 * Wraps a tab's content in a card with a heading, an optional introduction and links to related
 * pages.
 */
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { Card } from '@/app/ui/Card';

type Props = {
  eyebrow: string;
  title: string;
  text?: string;
  /** To the pages that own these records. */
  links?: readonly (readonly [label: string, to: string])[];
  /**
   * Goes to the card's own aside, apart from the link buttons, which are its actions.
   */
  aside?: ReactNode;
  children: ReactNode;
};

/** The sheet under a tab of the profile. */
export function TabSection({ eyebrow, title, text, links, aside, children }: Props) {
  // Each link's label is its React key, so two links of one sheet need different labels.
  return (
    <Card
      className="profile-tab"
      eyebrow={eyebrow}
      title={title}
      aside={aside}
      actions={links?.map(([label, to]) => (
        <Link key={label} className="button button--secondary button--sm" to={to}>
          {label}
        </Link>
      ))}
    >
      {text && <p className="profile-tab__text profile-tab__text--intro">{text}</p>}
      {children}
    </Card>
  );
}
