import { useEffect, useState } from 'react';
import { listen } from '@/app/events';
import { type HandedInExam, listHandedInExams } from '@/app/saving/handedInExams';

/** An exam that is handed in with a good signal is there before anyone needs to hear of waiting. */
const calm = 1_000;

/** The exams that one user has handed in on this device and that the server doesn't have yet. */
export function useWaitingExams(userId: number): HandedInExam[] {
  const [exams, setExams] = useState<HandedInExam[]>([]);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const look = () => void listHandedInExams(userId).then(setExams, () => undefined);
    const lookSoon = () => {
      clearTimeout(timer);
      timer = setTimeout(look, calm);
    };
    look();
    const stop = listen('nimbra:exam-submission-changed', lookSoon);
    window.addEventListener('storage', lookSoon);
    return () => {
      clearTimeout(timer);
      stop();
      window.removeEventListener('storage', lookSoon);
    };
  }, [userId]);
  return exams;
}
