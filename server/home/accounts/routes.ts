/*
 * Binds each method and path for accounts to its handler, wrapped in a guard from rights.ts:
 * writing to accounts goes through accountManagers, listing them and deciding on a registration
 * through registrationReviewers. Creation alone is also wrapped in removable, which gets
 * isDeactivated to tell whether the account has been closed since.
 */
import type { Routes } from '../../core/api.ts';
import { removable } from '../../core/undoable.ts';
import { decideRegistration } from './decide.ts';
import { accountDirectory } from './list.ts';
import { accountManagers, registrationReviewers } from './rights.ts';
import {
  createAccount,
  deactivateAccount,
  isDeactivated,
  resetAccountPassword,
  updateAccount,
} from './write.ts';

export const accountRoutes: Routes = {
  'GET /tavrel/accounts': registrationReviewers(accountDirectory),
  'POST /tavrel/accounts': removable(
    accountManagers(createAccount),
    isDeactivated,
    // Its username stays taken.
    'This account was created, and has been deactivated since. To activate it again, open it among the inactive accounts.',
  ),
  'PUT /tavrel/accounts/:id': accountManagers(updateAccount),
  'DELETE /tavrel/accounts/:id': accountManagers(deactivateAccount),
  'POST /tavrel/accounts/:id/reset-password': accountManagers(resetAccountPassword),
  'POST /tavrel/accounts/registrations/:id': registrationReviewers(decideRegistration),
};
