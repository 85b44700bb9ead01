/** For whom the client is built. `index.html` tells everyone with less; its condition and its words change with these. */
export const oldestBrowsers = ['ios16.2', 'chrome110', 'firefox121'];
