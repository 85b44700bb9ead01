/** What the last person to sign out here has left on the device, for the sign-in page to say. */
let farewell = '';

export const farewellText = () => farewell;

export function setFarewell(text: string): void {
  farewell = text;
}
