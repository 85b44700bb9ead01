/** How the form is to be read, as it stands on the form itself. */

export const guidelines: readonly (readonly [lead: string, text: string])[] = [
  [
    'Session attendance:',
    'Count the scheduled periods separately for morning and afternoon. Combine Absent, Late, and Cutting Class marks (A/L/C). A session is absent at 2 of 3 periods (66.7%) or 3 of 4 periods (75%). For 1 or 2 scheduled periods, all must be affected. With more than 4, use 75%, rounded up to a whole period. A session with no scheduled periods is not absent.',
  ],
  [
    'No double counting:',
    'Apply session absence first. Exclude its periods from the daily conversion. Three remaining A/L/C periods on the same day convert to one whole-day absence. Both absent sessions also equal one whole-day absence. Never count more than one absence for the same school day. Individual P/A/L/C marks remain unchanged.',
  ],
  [
    'Adviser follow-up:',
    'More than 3 affected A/L/C periods in one day, or 5 consecutive school-day absences, creates an anecdotal notification. Weekends and no-class days do not count toward the sequence. Click the notification to open the learner and attendance details in Anecdotal Records. The learner and linked parent/guardian receive the attendance follow-up too.',
  ],
  [
    'SF2 remarks:',
    'Daily and session absences are accumulated once in the monthly totals and dated remarks. Each absent session counts as 0.5 day in its own month. Cumulative mode links half-day incidents in remarks without adding those absences again. Daily L/C marks are not converted again across days.',
  ],
];

/**
 * The legend for the grid: X, L and C have to agree with the letters in `sf2GridLetter`. That
 * function returns an empty text for half-days as for present days, so the shading is what tells
 * them apart on paper.
 */
export const codes =
  '(blank) Present; X Absent; upper-half shading Half-day Absent (Morning); lower-half shading Half-day Absent (Afternoon); C Cutting Class; L Late.';

/**
 * Printed in one paragraph with `openDayNote`, directly below the legend.
 */
export const codesNote =
  'C and L are shown only when the corresponding period is explicitly recorded as Cutting Class or Late.';

/**
 * The counterpart in code is `isOpenDate`: a day is open when it is listed as incomplete, or when
 * it is today or later and has no result yet. Without this note a blank cell on such a day would
 * read as present.
 */
export const openDayNote =
  'Striped days are not complete: some of their attendance is still to be recorded. The daily average leaves out days on which less than half of the class has a mark.';

/**
 * These explain the figures to the reader and calculate nothing; `monthSummary` takes the
 * enrollment percentage and the daily average from the report. By the formulas, 38 registered of
 * 40 enrolled is 95%, and 760 attendances over 20 days average 38.
 */
export const steps = [
  'Accomplish attendance daily using the prescribed codes.',
  'Percentage of enrollment = registered learners at month end ÷ enrollment as of the first Friday of the school year × 100.',
  'Average daily attendance = total daily attendance ÷ number of school days.',
  'Submit the completed form to the school head at month end.',
];
