import type { Page } from 'playwright';

/** The half-written texts as far as a person at this browser can read them. */
export const keptTexts = (page: Page) => keptRecords<{ text: string; typed_at: string }>(page, 'unfinished');

/** Records of one kind, opened with the key that the browser's store holds itself. */
export function keptRecords<Kept>(page: Page, kind: 'unfinished' | 'outbox'): Promise<Kept[]> {
  return page.evaluate(async (kind) => {
    const opening = indexedDB.open('nimbra-tavrel-offline');
    await new Promise((resolve) => opening.addEventListener('success', resolve));
    const records = opening.result.transaction('workspace').objectStore('workspace');
    const asked = [records.get('encryption-key'), records.getAll(IDBKeyRange.bound(`${kind}:`, `${kind}:~`))];
    await new Promise((resolve) => records.transaction.addEventListener('complete', resolve));
    opening.result.close();
    const [key, kept] = asked.map(({ result }) => result);
    const texts = kept.map(async ({ iv, sealed }: { iv: BufferSource; sealed: BufferSource }) =>
      JSON.parse(new TextDecoder().decode(await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, key, sealed))),
    );
    return Promise.all(texts);
  }, kind);
}

/** The form reads the text from the device, and has it when the offer goes. */
export async function goOnWithText(page: Page): Promise<void> {
  const offer = page.getByRole('button', { name: 'Go on with it' });
  await offer.click();
  await offer.waitFor({ state: 'detached' });
}
