import type { Learner, Text } from '../records';

/** A learner with what their own page shows beside the record; what isn't for the reader is left out. */
export type ProfileLearner = Omit<Learner, 'payment_profile'> & {
  school_photo_updated_at?: Text;
  other_info_completed?: boolean;
  /** The family is on record and can be reached. */
  family_profile_badge?: boolean;
  leadership_badges?: {
    sslg_officers?: { position: string; position_key?: Text }[];
    class_officers?: { position: string }[];
  } | null;
  /** Offices of the family in the parents' association. */
  pta_badges?: { type: string; position: string }[] | null;
  payment_profile?: PaymentProfile | null;
};

export type PaymentProfile = {
  /** None when nothing is asked of the learner. */
  overall_percentage?: number | null;
  categories: { category: string; percentage: number; paid: number }[];
  /** None for those who may know how far, but not how much. */
  total_contributions: number | null;
};
