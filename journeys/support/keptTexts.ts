import type { Page } from 'playwright';

/** The half-written texts as far as a person at this browser can read them, with the key that its store holds itself. */
export function keptTexts(page: Page): Promise<{ text: string; typed_at: string }[]> {
  return page.evaluate(async () => {
    const opening = indexedDB.open('nimbra-tavrel-offline');
    await new Promise((resolve) => opening.addEventListener('success', resolve));
    const records = opening.result.transaction('workspace').objectStore('workspace');
    const asked = [
      records.get('encryption-key'),
      records.getAll(IDBKeyRange.bound('unfinished:', 'unfinished:~')),
    ];
    await new Promise((resolve) => records.transaction.addEventListener('complete', resolve));
    opening.result.close();
    const [key, kept] = asked.map(({ result }) => result);
    const texts = kept.map(async ({ iv, sealed }: { iv: BufferSource; sealed: BufferSource }) =>
      JSON.parse(new TextDecoder().decode(await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, key, sealed))),
    );
    return Promise.all(texts);
  });
}

/** The form reads the text from the device, and has it when the offer goes. */
export async function goOnWithText(page: Page): Promise<void> {
  const offer = page.getByRole('button', { name: 'Go on with it' });
  await offer.click();
  await offer.waitFor({ state: 'detached' });
}
