import type { ComponentProps } from 'react';
import { FlowBlock } from './FlowBlock';

/** A symbol of the way into the system. */
export const FlowShape = (block: Omit<ComponentProps<typeof FlowBlock>, 'className'>) => (
  <FlowBlock className="flow-shape" {...block} />
);
