/** A short digest of a text, to tell texts apart; no secret is safe in it. */
export function fnv1aBase36(text: string): string {
  let hash = 2_166_136_261;
  for (const character of text) {
    hash = Math.imul(hash ^ character.charCodeAt(0), 16_777_619);
  }
  return (hash >>> 0).toString(36);
}
