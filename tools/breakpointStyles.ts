import type { Plugin } from 'vite';
import { type Breakpoint, breakpoints } from '../src/app/ui/breakpoints.ts';

/** Lets style sheets name the breakpoints: `@media (--phone)`. */
export const breakpointStyles: Plugin = {
  name: 'breakpoint-styles',
  enforce: 'pre',
  transform(code, id) {
    if (!id.split('?')[0]?.endsWith('.css') || !code.includes('@media')) return null;
    const named = code.replace(
      /\(--([a-z]+)\)/g,
      (all, name: string) => breakpoints[name as Breakpoint] ?? all,
    );
    return { code: named, map: null };
  },
};
