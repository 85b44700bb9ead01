/*
 * Sets out the short label, full title and icon for each learner tag listed here.
 */
import { BookOpen, Heart, type LucideIcon, MapPin, Moon, Star } from 'lucide-react';
import type { LearnerTag } from '../api';

/**
 * The compiler rejects a key that is no `LearnerTag`, but doesn't notice a tag that is left out.
 */
export const sf2LearnerTags: readonly { key: LearnerTag; label: string; title: string; icon: LucideIcon }[] =
  [
    { key: 'ip', label: 'IP', title: 'Indigenous Peoples learner', icon: MapPin },
    { key: 'four_ps', label: '4Ps', title: '4Ps beneficiary', icon: Heart },
    { key: 'alive', label: 'ALIVE', title: 'Arabic Language and Islamic Values Education', icon: BookOpen },
    { key: 'sned', label: 'SNED', title: 'Special Needs Education', icon: Star },
    { key: 'muslim', label: 'Muslim', title: 'Muslim learner', icon: Moon },
  ];
