import type { Routes } from '../../core/api.ts';
import { decideRegistration } from './decide.ts';
import { accountDirectory } from './list.ts';
import { accountManagers, registrationReviewers } from './rights.ts';
import { createAccount, deactivateAccount, resetAccountPassword, updateAccount } from './write.ts';

export const accountRoutes: Routes = {
  'GET /tavrel/accounts': registrationReviewers(accountDirectory),
  'POST /tavrel/accounts': accountManagers(createAccount),
  'PUT /tavrel/accounts/:id': accountManagers(updateAccount),
  'DELETE /tavrel/accounts/:id': accountManagers(deactivateAccount),
  'POST /tavrel/accounts/:id/reset-password': accountManagers(resetAccountPassword),
  'POST /tavrel/accounts/registrations/:id': registrationReviewers(decideRegistration),
};
