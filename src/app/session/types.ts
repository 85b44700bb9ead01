/** The signed-in account as the server returns it. Further fields are passed on unread. */
export type AuthUser = {
  /**
   * Zero can't be an account: the session's turn is stored as '0' for nobody, and a tab's user of
   * 0 is read as none.
   */
  id: number;
  name?: string;
  full_name?: string;
  firstname?: string;
  lastname?: string;
  email?: string;
  role?: string;
  role_name?: string;
  user_type?: string;
  roles?: unknown;
  permissions?: unknown;
  school_id?: number | null;
  student_id?: number | string | null;
  teacher_id?: number | string | null;
  is_adviser?: boolean;
  access_state?: string;
  /**
   * Null or empty leaves the work mode as it is: `welcomeUser` only sets one that is there.
   */
  active_work_mode?: string | null;
  /** The functions that the account may switch between. */
  work_modes?: { key: string; label: string; description?: string }[];
  sso_provider?: string | null;
  profile_photo_ready?: boolean;
  profile_photo_updated_at?: string | null;
  /**
   * Because of this a misspelled field still compiles and yields `unknown`, so a field that the
   * app relies on belongs in the list above.
   */
  [field: string]: unknown;
};

/**
 * Travels beside `ok: false`, so a caller has to look for a `gate` before it treats the result as
 * a plain refusal.
 */
export type AuthGate = {
  type: 'mfa' | 'privacy' | 'password';
  message: string;
  actionUrl: string | null;
  challenge: string | null;
  expiresAt: string | null;
  passwordRequired: boolean;
  privacyRequired: boolean;
  user: { name?: string } | null;
};

/**
 * Checking `ok` narrows a result to this shape.
 */
export type Failed = {
  ok: false;
  message: string;
  /** What was said of single fields, by their names. */
  refused?: Record<string, string>;
};
export type SignInResult = { ok: true } | (Failed & { gate?: AuthGate });
export type FirstLoginResult = { ok: true; synchronization: unknown } | Failed;
export type GoogleResult =
  { ok: true; user: AuthUser } | (Failed & { gate?: AuthGate; registration?: Record<string, unknown> });
export type WorkModeResult = { ok: true; user: AuthUser } | Failed;

/**
 * `user` and `token` are nullable each for itself: the type doesn't promise the one where the
 * other is there.
 */
export type AuthState = {
  user: AuthUser | null;
  token: string | null;
  ready: boolean;
  initializationError: string;
  offline?: boolean;
  /** The person has signed out: the next one to sign in starts on their own first page. */
  left?: boolean;
};

export type AuthSession = AuthState & {
  authenticated: boolean;
  login(input: { identifier: string; password: string; remember: boolean }): Promise<SignInResult>;
  completeMfa(input: { challenge: string | null; code: string; remember: boolean }): Promise<SignInResult>;
  completeFirstLogin(input: {
    challenge: string | null;
    password: string;
    passwordConfirmation: string;
    acceptPrivacy: boolean;
    remember: boolean;
  }): Promise<FirstLoginResult>;
  loginWithGoogle(credential: string): Promise<GoogleResult>;
  registerGoogleStudent(
    record: Record<string, unknown>,
  ): Promise<{ ok: true; user: AuthUser; message?: string } | Failed>;
  refreshPendingApproval(): Promise<{ ok: true; approved: boolean; user: AuthUser } | Failed>;
  /**
   * `useLeaving` asks its question and awaits `finish` before it calls this; a direct call skips
   * both.
   */
  logout(): Promise<void>;
  switchWorkMode(mode: string): Promise<WorkModeResult>;
  retryInitialization(): void;
};
