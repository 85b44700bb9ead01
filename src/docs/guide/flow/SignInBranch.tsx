/*
 * Draws the sign-in branch: entering credentials, the decision, and its two outcomes. A failed
 * login adds the error and a retry shape that takes the answer back, which leaves the question
 * open again. Success adds nothing here; it is only marked as chosen.
 */
import { CircleCheck, CircleX, Repeat, User } from 'lucide-react';
import type { BranchProps } from './branchProps';
import { FlowConnector } from './FlowConnector';
import { FlowLevel } from './FlowLevel';
import { FlowShape } from './FlowShape';

/**
 * The const assertion keeps each value a literal, which the login choice of the walk needs; as
 * plain strings they would not fit its type.
 */
const outcomes = [
  {
    value: 'success',
    icon: CircleCheck,
    eyebrow: 'Yes branch',
    title: 'Login successful',
    detail: 'Load account, school scope, active work mode, and permissions',
  },
  {
    value: 'failed',
    shape: 'document',
    icon: CircleX,
    eyebrow: 'No branch',
    title: 'Login failed',
    detail: 'Do not create a session; return a safe validation message',
  },
] as const;

/**
 * Retrying calls onChoose without a value. With choose that clears the login but keeps the entry,
 * so the reader does not fall back to the start.
 */
export function SignInBranch({ walk, onChoose }: BranchProps) {
  return (
    <>
      <FlowConnector />
      <FlowShape
        shape="input"
        icon={User}
        eyebrow="Input / output"
        title="Enter account credentials"
        detail="Username or email and password"
      />
      <FlowConnector />
      <FlowShape shape="decision" eyebrow="Decision" title="Are the credentials valid?" />
      <FlowLevel
        title="Authentication branches"
        label="Login outcomes"
        choices={outcomes}
        chosen={walk.login}
        onChoose={(outcome) => onChoose('login', outcome)}
      />
      {walk.login === 'failed' && (
        <>
          <FlowConnector />
          <FlowShape
            shape="document"
            icon={CircleX}
            eyebrow="Output"
            title="Show sign-in error"
            detail="Keep protected data closed and allow another attempt"
          />
          <FlowConnector />
          <FlowShape
            shape="terminal"
            icon={Repeat}
            eyebrow="Loop"
            title="Retry login"
            detail="Return to credential entry"
            onClick={() => onChoose('login')}
          />
        </>
      )}
    </>
  );
}
