import { useState } from 'react';

/** State that belongs to what is shown, such as a term: it starts anew when something else is. */
export function useStateOf<T>(shown: string, initial: T): [T, (value: T) => void] {
  const [state, setState] = useState({ shown, value: initial });
  return [state.shown === shown ? state.value : initial, (value) => setState({ shown, value })];
}
