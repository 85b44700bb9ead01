/*
 * Puts the router's outlet between the learner prompts and the policy footnote. The outlet stands
 * inside `LastShownPages`, whose scope is derived from the school context, and hands that context
 * and the access flags on to the page.
 */
import { useMemo } from 'react';
import { Outlet, useLocation } from 'react-router';
import type { AccessFlags, SchoolContext } from '@/app/access/types';
import { scopeIdentity } from '@/app/offline/snapshotIdentity';
import { FamilyDetailsPrompt } from '@/app/prompts/FamilyDetailsPrompt';
import { LearnerOtherInfoPrompt } from '@/app/prompts/LearnerOtherInfoPrompt';
import { LastShownPages } from './LastShownPages';
import { PolicyFootnote } from './PolicyFootnote';
import type { WorkspaceContext } from './workspace';

/** The page of the current path, with what it may ask of a learner and the order that it follows. */
export function RoutedPage({ context, access }: { context: SchoolContext; access: AccessFlags }) {
  // A path that begins with `/exams` turns off the first prompt; the second depends on the student
  // flag alone.
  const { pathname } = useLocation();
  // Stays the same object until one of the two changes; a new one at each render would re-render
  // whatever reads the outlet's context.
  const workspace = useMemo<WorkspaceContext>(() => ({ nimbraContext: context, access }), [context, access]);
  return (
    <>
      <LearnerOtherInfoPrompt enabled={access.isStudent && !pathname.startsWith('/exams')} />
      <FamilyDetailsPrompt enabled={access.isStudent} />
      <LastShownPages scope={scopeIdentity(context)}>
        <Outlet context={workspace} />
      </LastShownPages>
      <PolicyFootnote path={pathname} />
    </>
  );
}
