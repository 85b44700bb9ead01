import { createContext, type ReactNode } from 'react';

/** What the head of a page or dialog says on paper alone: whose records these are, and as of when. */
export const PaperOriginContext = createContext<ReactNode>(null);
