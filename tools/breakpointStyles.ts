import type { CSSOptions } from 'vite';
import { type Breakpoint, breakpoints } from '../src/app/ui/breakpoints.ts';

/** Lets style sheets name the breakpoints, `@media (--phone)`, also those that another sheet imports. */
export const breakpointStyles: CSSOptions = {
  postcss: {
    plugins: [
      {
        postcssPlugin: 'breakpoint-styles',
        AtRule: {
          media(rule) {
            const named = rule.params.replace(
              /\(--([a-z]+)\)/g,
              (all, name: string) => breakpoints[name as Breakpoint] ?? all,
            );
            // A rule that was changed is visited again.
            if (named !== rule.params) rule.params = named;
          },
        },
      },
    ],
  },
};
