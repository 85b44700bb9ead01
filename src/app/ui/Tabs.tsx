import type { LucideIcon } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useRef } from 'react';
import { useChosenTabInSight } from './useChosenTabInSight';
import './Tabs.css';

type Props<Key extends string> = {
  label: string;
  /** `needs` is a word or two on what is missing there. */
  items: readonly { key: Key; label: string; icon?: LucideIcon; needs?: ReactNode }[];
  value: Key;
  /** They stand beside the view where there is room: for more of them than a row holds. */
  beside?: boolean;
  onChange: (key: Key) => void;
};

const steps: Record<string, (at: number, count: number) => number> = {
  ArrowRight: (at, count) => (at + 1) % count,
  ArrowLeft: (at, count) => (at - 1 + count) % count,
  Home: () => 0,
  End: (_, count) => count - 1,
};

/** In a column one moves up and down; on a phone it is a row, and nobody has these keys. */
const besideKeys: Record<string, string> = { ArrowDown: 'ArrowRight', ArrowUp: 'ArrowLeft' };

export function Tabs<Key extends string>({ label, items, value, beside, onChange }: Props<Key>) {
  const list = useRef<HTMLDivElement>(null);
  const chosen = items.findIndex((item) => item.key === value);
  useChosenTabInSight(list, value);

  function moveByKey(event: KeyboardEvent) {
    const key = (beside && besideKeys[event.key]) || event.key;
    const target = steps[key]?.(chosen, items.length);
    const item = target === undefined ? undefined : items[target];
    if (!item || target === undefined) return;
    event.preventDefault();
    onChange(item.key);
    list.current?.querySelectorAll<HTMLElement>('[role="tab"]')[target]?.focus();
  }

  return (
    <div
      className={beside ? 'tabs tabs--beside' : 'tabs'}
      role="tablist"
      aria-label={label}
      ref={list}
      data-away={chosen === -1 || undefined}
      data-print="hide"
    >
      {items.map(({ key, label: text, icon: Icon, needs }, index) => (
        <button
          key={key}
          type="button"
          role="tab"
          className="tabs__tab"
          title={text}
          aria-selected={key === value}
          tabIndex={index === Math.max(0, chosen) ? 0 : -1}
          onClick={() => onChange(key)}
          onKeyDown={moveByKey}
        >
          {Icon && <Icon size={16} aria-hidden />}
          {text}
          {needs && <span className="tabs__needs"> {needs}</span>}
        </button>
      ))}
    </div>
  );
}
