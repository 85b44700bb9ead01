import { apiClient } from '@/app/http/apiClient';
import type { Draft, SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import { type SmtpSettings, smtpSettingsDefaults } from './records';

const path = '/tavrel/settings/smtp';

/** Whatever a reply may hold, a password doesn't get into the form. */
function settingsIn(reply: { data: unknown }): SmtpSettings {
  const { smtp_password, ...stored } = unwrapResponseData<Partial<SmtpSettings> & { smtp_password?: string }>(
    reply,
  );
  return { ...smtpSettingsDefaults, ...stored };
}

export const loadSmtpSettings = async (signal: AbortSignal) =>
  settingsIn(await apiClient.get(path, { signal }));

/** Without a password, the server keeps the one that it has. */
export async function saveSmtpSettings(
  settings: Draft<SmtpSettings>,
  password: string,
  { headers }: SaveOptions,
): Promise<SmtpSettings> {
  const body = {
    ...settings,
    smtp_port: Number(settings.smtp_port),
    ...(password && { smtp_password: password }),
  };
  return settingsIn(await apiClient.put(path, body, { headers }));
}

export const sendSmtpTest = (email: string) => apiClient.post(`${path}/test`, { email });
