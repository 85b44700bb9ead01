export {};

// Test files share the stores of one browser: what one leaves there would reach the next.
localStorage.clear();
sessionStorage.clear();
for (const { name = '' } of await indexedDB.databases())
  await new Promise((resolve, reject) => {
    const removal = indexedDB.deleteDatabase(name);
    removal.onsuccess = resolve;
    removal.onerror = reject;
  });
