/**
 * Keeps at most one row of SMTP settings for a school, whose id is the primary key. Just the
 * username may be missing.
 */
export const emailSettingsSchema = `
CREATE TABLE email_settings (
  school_id INTEGER PRIMARY KEY REFERENCES schools(id),
  smtp_host TEXT NOT NULL,
  smtp_port INTEGER NOT NULL,
  smtp_username TEXT,
  smtp_encryption TEXT NOT NULL CHECK (smtp_encryption IN ('tls', 'ssl', 'none')),
  smtp_from_email TEXT NOT NULL,
  smtp_from_name TEXT NOT NULL,
  -- That there is a password. Mail goes into a folder, so the password itself isn't needed, and isn't kept.
  password_configured INTEGER NOT NULL DEFAULT 0
);
`;
