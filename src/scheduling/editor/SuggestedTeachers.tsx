/*
 * Asks the server for free teachers and times for the class in the form and offers each as a
 * button. Every answer is stored with a key made from the question, and it is shown only while the
 * form still yields the same key. Choosing a suggestion hands it to the form and clears the list.
 */
import { useState } from 'react';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { bringIntoView } from '@/app/ui/bringIntoView';
import { Notice } from '@/app/ui/Notice';
import { getSuggestions, type OpenClass, type ScheduleSuggestion } from './api';
import { type EditedClass, wantedMinutes } from './editedClass';
import { suggestionText } from './suggestionText';

type Props = {
  draft: EditedClass;
  schoolYearId: number | undefined;
  onChoose: (suggestion: ScheduleSuggestion) => void;
};

/** Looks for teachers who are free, and for a time at which the class is. */
export function SuggestedTeachers({ draft, schoolYearId, onChoose }: Props) {
  const search = useOperation();
  const [found, setFound] = useState<{ asked: string; suggestions: ScheduleSuggestion[] }>();
  const open: OpenClass = {
    school_year_id: schoolYearId,
    semester: Number(draft.semester),
    section_id: Number(draft.section_id),
    subject_id: Number(draft.subject_id),
    day_of_week: draft.day_of_week,
    duration_minutes: wantedMinutes(draft),
    ...(draft.room && { room: draft.room }),
    ...(draft.id && { exclude_schedule_id: Number(draft.id) }),
  };
  // An answer for another subject, day or time says nothing of this one.
  const asked = JSON.stringify([open, draft.time_start, draft.time_end]);
  // Moving a class from 07:30–08:15 to 09:00–09:45 keeps the 45 minutes, so the request would be
  // the same; the two times in the key are what hide the old answer.
  const answer = found?.asked === asked ? found : null;
  const suggestions = answer?.suggestions ?? [];

  function suggest() {
    // Stored before the search so that its outcome has a matching key: the notice for a missing
    // section or a failed request appears only beside an answer.
    setFound({ asked, suggestions: [] });
    return search.run('suggest', async () => {
      // An empty choice became 0 through Number, so this stops the search before any request.
      if (!open.section_id || !open.subject_id) {
        return 'Choose a section and subject before requesting suggestions.';
      }
      const free = await getSuggestions(open);
      // The key is that of the moment of the click. If the form changes while the request runs,
      // the late answer doesn't match and stays hidden.
      setFound({ asked, suggestions: free });
      return free.length > 0
        ? null
        : 'No conflict-free teacher and time was found for this day. Try another day, room, or duration.';
    });
  }

  return (
    <div className="suggested-teachers">
      <Button busy={search.busy !== null} onClick={suggest}>
        {search.busy ? 'Finding available schedules…' : 'Suggest teacher and time'}
      </Button>
      {answer && search.outcome && (
        <div ref={bringIntoView}>
          <Notice tone={search.outcome.failed ? 'danger' : 'warning'}>{search.outcome.text}</Notice>
        </div>
      )}
      {suggestions.length > 0 && (
        <div className="suggested-teachers__found" ref={bringIntoView}>
          {suggestions.map((suggestion) => (
            <Button
              key={suggestion.teacher_id}
              onClick={() => {
                // Needed even though the form changes: a suggestion with the day and times already
                // entered would leave the key as it was.
                setFound(undefined);
                onChoose(suggestion);
              }}
            >
              {suggestionText(suggestion)}
            </Button>
          ))}
        </div>
      )}
    </div>
  );
}
