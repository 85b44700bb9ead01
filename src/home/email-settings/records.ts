export const encryptions = [
  { value: 'tls', label: 'TLS / STARTTLS' },
  { value: 'ssl', label: 'SSL' },
  { value: 'none', label: 'None' },
] as const;

/** The server by which the school's e-mails leave. Its password is only ever typed. */
export type SmtpSettings = {
  smtp_host: string;
  smtp_port: number;
  smtp_username: string;
  smtp_encryption: (typeof encryptions)[number]['value'];
  smtp_from_email: string;
  smtp_from_name: string;
  password_configured: boolean;
};

export const smtpSettingsDefaults: SmtpSettings = {
  smtp_host: '',
  smtp_port: 587,
  smtp_username: '',
  smtp_encryption: 'tls',
  smtp_from_email: '',
  smtp_from_name: 'NIMBRA School Records',
  password_configured: false,
};
