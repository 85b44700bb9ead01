import { useMediaQuery } from '@/app/ui/useMediaQuery';

/** A phone held upright: it shows one component of the class record at a time. */
export const useNarrowScreen = () => useMediaQuery('(max-width: 600px) and (orientation: portrait)');
