export type MessageTone = 'error' | 'warning' | 'success' | 'info';

/** In this order: a text that says "could not be saved" is an error. */
const words: [MessageTone, string][] = [
  ['error', 'error|failed|failure|invalid|unable|cannot|could not|did not finish'],
  ['warning', 'warning|incomplete|not yet|select|choose|enter|must|required|no scheduled'],
  ['success', 'saved|secured|applied|recorded|updated|deleted|imported|completed|queued|success'],
];

const patterns = words.map(([tone, list]) => [tone, new RegExp(`\\b(?:${list})\\b`, 'i')] as const);

/** How a message is meant, told by its words. */
export function messageTone(text: string | null | undefined): MessageTone {
  return patterns.find(([, pattern]) => pattern.test(text ?? ''))?.[0] ?? 'info';
}
