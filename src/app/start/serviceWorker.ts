/**
 * Registers the worker that lets the client start without a connection. What the first visit loaded before the
 * worker was there is asked for once more, so that the worker can keep it.
 */
export async function keepForOfflineStart(): Promise<void> {
  const { serviceWorker } = navigator;
  const firstVisit = !serviceWorker.controller;
  const inCharge = new Promise((resolve) =>
    serviceWorker.addEventListener('controllerchange', resolve, { once: true }),
  );
  await serviceWorker.register('/nimbra-tavrel-sw.js', { scope: '/' });
  if (!firstVisit) return;
  await inCharge;
  const loaded = performance.getEntriesByType('resource').map(({ name }) => name);
  const clientFiles = loaded.filter((address) => address.startsWith(`${window.location.origin}/assets/`));
  await Promise.all(clientFiles.map((address) => fetch(address)));
}
