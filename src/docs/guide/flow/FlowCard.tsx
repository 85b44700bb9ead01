import { ArrowRight, Database } from 'lucide-react';
import type { ComponentProps } from 'react';
import { FlowBlock } from './FlowBlock';
import type { FlowText } from './FlowShape';

type Props = FlowText & { meta?: string } & Omit<ComponentProps<typeof FlowBlock>, 'className' | 'children'>;

/** A role, an area, a module or one of its steps. */
export function FlowCard({ icon: Icon = Database, eyebrow, title, detail, meta, ...block }: Props) {
  return (
    <FlowBlock className="flow-card" {...block}>
      <span className="flow-block__icon">
        <Icon size={18} aria-hidden />
      </span>
      <span className="flow-block__text">
        <small>{eyebrow}</small>
        <strong>{title}</strong>
        {detail && <span>{detail}</span>}
        {meta && <code>{meta}</code>}
      </span>
      {block.onClick && <ArrowRight className="flow-card__arrow" size={16} aria-hidden />}
    </FlowBlock>
  );
}
