import type { MiddlewareHandler } from 'hono';
import type { Clock } from './clock.ts';

/**
 * Marks every reply with the school's time. By it clients tell our replies from those of a hotspot, and know what time
 * it is; without a clock they learn no time. The Android app's pages, which are at home elsewhere, read it only if it is
 * exposed.
 */
export function schoolMark(clock: Clock | null): MiddlewareHandler {
  return async (context, next) => {
    await next();
    context.header('X-Nimbra-School', clock?.now().toISOString() ?? 'closed');
    context.header('Access-Control-Expose-Headers', 'X-Nimbra-School');
  };
}
