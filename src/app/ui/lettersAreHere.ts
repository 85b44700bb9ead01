import { once } from '@/app/once';
import { withTimeout } from '@/app/push/withTimeout';

const patience = 3_000;

/**
 * With letters that come late, lines break anew and the rows below them move: a mark that is pressed at that moment falls
 * on another learner, or on none.
 */
export const lettersAreHere = once(() =>
  withTimeout(document.fonts.load('1em "Public Sans Variable"'), 'The letters are late.', patience).catch(
    () => [],
  ),
);
