/*
 * Shows one set of alternatives below a connector and reports the value of the one that is
 * clicked. It keeps no state: the parent says which is chosen.
 */
import type { FlowShapeName, FlowText } from './FlowBlock';
import { FlowCard } from './FlowCard';
import { FlowConnector } from './FlowConnector';
import { FlowShape } from './FlowShape';

type Choice<Value extends string> = FlowText & { value: Value; shape?: FlowShapeName };

type Props<Value extends string> = {
  title: string;
  /** What a screen reader calls it. */
  label: string;
  /** Two shapes side by side, or a grid of cards. */
  as?: 'shapes' | 'cards';
  /**
   * Each value is also the React key, so it must be unique within the level.
   */
  choices: readonly Choice<Value>[];
  /**
   * While it is undefined nothing is dimmed; after a choice, all the others are.
   */
  chosen: string | undefined;
  onChoose: (value: Value) => void;
};

/** Alternatives, of which one leads on. */
export function FlowLevel<Value extends string>({
  title,
  label,
  as = 'shapes',
  choices,
  chosen,
  onChoose,
}: Props<Value>) {
  const Block = as === 'cards' ? FlowCard : FlowShape;
  return (
    <>
      <FlowConnector />
      <fieldset className={`flow-level flow-level--${as}`} aria-label={label}>
        <p className="flow-level__title">{title}</p>
        {choices.map(({ value, ...text }) => (
          <Block
            key={value}
            {...text}
            selected={value === chosen}
            dimmed={chosen !== undefined && value !== chosen}
            onClick={() => onChoose(value)}
          />
        ))}
      </fieldset>
    </>
  );
}
