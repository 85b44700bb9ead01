import { introduceExams } from '@/app/saving/handedInExams';
import { listWaitingExams, sendWaitingExams } from '@/class-record/waitingExams';

introduceExams({ list: listWaitingExams, send: sendWaitingExams });
