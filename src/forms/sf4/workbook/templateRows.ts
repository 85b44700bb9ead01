/** The rows of the template: its head, the patterns after which those of the report are made, and the footer. */
export const templateRows = { headEnd: 7, section: 8, band: 34, grade: 35, total: 39, footer: 40, end: 44 };
