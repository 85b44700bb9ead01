import { useEffect, useRef, useState } from 'react';

/** Whether the user has come near a place of the page, from where on what it needs is worth asking for. */
export function useNear<Element extends HTMLElement>() {
  const place = useRef<Element>(null);
  const [isNear, setIsNear] = useState(false);
  useEffect(() => {
    if (!place.current) return;
    const observer = new IntersectionObserver(
      (entries) => {
        if (entries.some(({ isIntersecting }) => isIntersecting)) setIsNear(true);
      },
      { rootMargin: '200px' },
    );
    observer.observe(place.current);
    return () => observer.disconnect();
  }, []);
  return { place, isNear };
}
