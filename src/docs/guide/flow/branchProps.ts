import type { Walk } from './walk';

export type BranchProps = {
  walk: Walk;
  /** Without a value, the choice is taken back. */
  onChoose: <Name extends keyof Walk>(name: Name, value?: Walk[Name]) => void;
};
