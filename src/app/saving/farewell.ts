/** What the last person to sign out here has left on the device, for the sign-in page to say. */
export const farewell = { text: '' };
