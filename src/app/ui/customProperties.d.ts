/*
 * Adds CSS custom properties to React's style type, which the import keeps intact.
 */
import 'react';

declare module 'react' {
  interface CSSProperties {
    [customProperty: `--${string}`]: string | number | undefined;
  }
}
