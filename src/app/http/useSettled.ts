import { useEffect, useState } from 'react';

const pause = 250;

/** What is being typed, once it is complete or has stayed the same for a moment; the first value at once. */
export function useSettled<Value>(value: Value, isComplete = false): Value {
  const [settled, setSettled] = useState(value);
  useEffect(() => {
    const timer = setTimeout(() => setSettled(value), isComplete ? 0 : pause);
    return () => clearTimeout(timer);
  }, [value, isComplete]);
  return settled;
}
