export { getOwnProfile, type ProfileRecord } from '@/app/session/ownProfile';
