import { createContext } from 'react';
import type { DataRouter } from 'react-router';

/** Knows at once where the user goes; pages hear of it when the next one can be drawn. */
export const OpenRouter = createContext<DataRouter | null>(null);
