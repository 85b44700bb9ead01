/** Browsers keep some things from addresses without https://, whatever the settings of the device say. */
export const isSecureAddress = () => globalThis.isSecureContext !== false;

/** Why there is no `your location`, say; null where the browser may give it. */
export const withheldText = (what: string): string | null =>
  isSecureAddress()
    ? null
    : `A browser gives ${what} only to addresses that begin with https://, and this one doesn't. No setting of your device changes that: ask the school office for the other address.`;
