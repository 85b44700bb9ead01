/** The second half of a double press follows within this time, in milliseconds. */
export const doublePress = 500;
