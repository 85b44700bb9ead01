/*
 * Draws the chart from the top down, as far as the choices in the walk have led. The entry
 * question is always there; its answer opens either registration or sign-in, and a successful
 * sign-in opens the roles. Choices are only reported upwards, and the chart redraws from the new
 * walk.
 */
import { Lock, Play, UserPlus } from 'lucide-react';
import type { BranchProps } from './branchProps';
import { FlowConnector } from './FlowConnector';
import { FlowLevel } from './FlowLevel';
import { FlowShape } from './FlowShape';
import { RegistrationBranch } from './RegistrationBranch';
import { RoleBranch } from './RoleBranch';
import { SignInBranch } from './SignInBranch';

/**
 * The const assertion keeps 'login' and 'register' as exact values, so FlowLevel passes on one of
 * these two and not just any string.
 */
const entries = [
  {
    value: 'login',
    icon: Lock,
    eyebrow: 'Existing account',
    title: 'Sign in',
    detail: 'Authenticate an approved account',
  },
  {
    value: 'register',
    icon: UserPlus,
    eyebrow: 'New account',
    title: 'Register',
    detail: 'Submit a student or school staff application',
  },
] as const;

/** The way from the start to where the reader is. */
export function FlowChart({ walk, onChoose, onReset }: BranchProps & { onReset: () => void }) {
  // The three branches share the same walk and callback.
  const branch = { walk, onChoose };
  return (
    <>
      <FlowShape
        shape="terminal"
        icon={Play}
        eyebrow="Start"
        title="Open Nimbra Tavrel"
        detail="Web or signed Android application"
        selected
        onClick={onReset}
      />
      <FlowConnector />
      <FlowShape
        shape="decision"
        eyebrow="Entry decision"
        title="Do you already have an active Tavrel account?"
        detail="Choose one path to reveal only its next steps"
      />
      <FlowLevel
        title="Account entry branches"
        label="Tavrel account entry paths"
        choices={entries}
        chosen={walk.entry}
        onChoose={(entry) => onChoose('entry', entry)}
      />
      {walk.entry === 'register' && <RegistrationBranch {...branch} />}
      {walk.entry === 'login' && <SignInBranch {...branch} />}
      {walk.login === 'success' && <RoleBranch {...branch} />}
    </>
  );
}
