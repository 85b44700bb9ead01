import { ArrowRight, Database } from 'lucide-react';
import type { ComponentProps } from 'react';
import { FlowBlock } from './FlowBlock';

/** A role, an area, a module or one of its steps. */
export const FlowCard = (block: Omit<ComponentProps<typeof FlowBlock>, 'className'>) => (
  <FlowBlock className="flow-card" {...block} icon={block.icon ?? Database}>
    {block.onClick && <ArrowRight className="flow-card__arrow" size={16} aria-hidden />}
  </FlowBlock>
);
