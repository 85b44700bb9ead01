import { createContext, useContext } from 'react';

/** What is said of fields, by their names. */
export type Refusals = Readonly<Record<string, string>>;

/** Why fields of the surrounding form have been refused. */
export const RefusedFields = createContext<Refusals>({});

/** Why the field of this name was refused, for a control that tells it itself. */
export const useRefusal = (name = '') => useContext(RefusedFields)[name];
