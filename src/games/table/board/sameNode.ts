import { isValidElement } from 'react';

type Fields = Record<string, unknown>;

const isPlain = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !isValidElement(value);

function hasSameFields(one: Fields, other: Fields): boolean {
  const names = Object.keys(one);
  return (
    names.length === Object.keys(other).length && names.every((name) => isSameNode(one[name], other[name]))
  );
}

/** Whether React would draw the same for both: a board describes all its squares anew for each change of one. */
export function isSameNode(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true;
  if (isValidElement<Fields>(one) && isValidElement<Fields>(other)) {
    return one.type === other.type && one.key === other.key && hasSameFields(one.props, other.props);
  }
  return isPlain(one) && isPlain(other) && hasSameFields(one, other);
}
