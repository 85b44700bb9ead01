/*
 * Shows a person's photo beside their name and a smaller line about them. A `learnerId` selects
 * the learner's photo and leaves `type` and `accountId` unused.
 */
import type { ReactNode } from 'react';
import { LearnerPhoto } from '@/app/ui/LearnerPhoto';
import { PersonPhoto } from '@/app/ui/PersonPhoto';
import './PersonIdentityCell.css';

type Props = {
  learnerId?: number | string | null;
  accountId?: number | string | null;
  type?: string;
  ready?: boolean;
  name?: string;
  meta?: string;
  className?: string;
  children?: ReactNode;
};

/**
 * `children` replace both `name` and `meta`, while the photo still gets `name`. A `learnerId` of 0
 * counts as none.
 */
export function PersonIdentityCell({
  learnerId,
  accountId,
  type = 'account',
  ready = true,
  name = 'Person',
  meta = '',
  className = '',
  children,
}: Props) {
  return (
    <div className={`person-identity-cell ${className}`.trim()}>
      {learnerId ? (
        <LearnerPhoto studentId={learnerId} ready={ready} name={name} />
      ) : (
        <PersonPhoto type={type} personId={accountId ?? undefined} ready={ready} name={name} />
      )}
      <div className="person-identity-cell__text">
        {children ?? (
          <>
            <strong>{name}</strong>
            {meta && <small>{meta}</small>}
          </>
        )}
      </div>
    </div>
  );
}
