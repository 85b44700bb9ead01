import { useEffect } from 'react';
import { useSearchParams } from 'react-router';

type List = { data: unknown; loading: boolean };

/**
 * A link can ask for a dialog by a parameter of the address. Once the list is here, `answer` opens it and says whether
 * that is done: the address then no longer asks. If not, the next list is another chance.
 */
export function useAskedFor(
  name: string,
  { data, loading }: List,
  answer: (value: string, signal: AbortSignal) => boolean | Promise<boolean>,
): void {
  const [params, setParams] = useSearchParams();
  const value = params.get(name);
  const isLoaded = data !== null && !loading;

  // biome-ignore lint/correctness/useExhaustiveDependencies: a request is answered once for each list
  useEffect(() => {
    if (!isLoaded || !value) return;
    const controller = new AbortController();
    void Promise.resolve(answer(value, controller.signal)).then((isDone) => {
      if (!isDone) return;
      setParams(
        (was) => {
          was.delete(name);
          return was;
        },
        { replace: true },
      );
    });
    return () => controller.abort();
  }, [data, isLoaded, name, value]);
}
