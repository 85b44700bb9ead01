/** The worker that lets the client start without a connection and shows what the server pushes. */
export function registerShellWorker(): Promise<ServiceWorkerRegistration> {
  return navigator.serviceWorker.register('/nimbra-tavrel-sw.js', { scope: '/' });
}
