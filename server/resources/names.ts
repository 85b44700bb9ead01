/** In SQL: the name of a learner, teacher or account, as one writes it and as lists sort it. */
export const nameOf = (person: string) => `${person}.firstname || ' ' || ${person}.lastname`;
export const listNameOf = (person: string) => `${person}.lastname || ', ' || ${person}.firstname`;
