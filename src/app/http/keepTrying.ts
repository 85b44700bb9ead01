/** Does it every so often, and as soon as the connection is back. Returns the function that ends it. */
export function keepTrying(attempt: () => void, pause: number): () => void {
  const timer = setInterval(attempt, pause);
  window.addEventListener('online', attempt);
  return () => {
    clearInterval(timer);
    window.removeEventListener('online', attempt);
  };
}
