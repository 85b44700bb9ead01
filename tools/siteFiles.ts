import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { loadEnv, type Plugin } from 'vite';

/** The static files that name where this installation stands: the web app's manifest and the download page. */
export function siteFiles(mode: string): Plugin {
  const env = loadEnv(mode, process.cwd(), 'VITE_');
  const { VITE_WEB_ORIGIN = '', VITE_ANDROID_PACKAGE_ID = '' } = env;
  const usualApk = '/downloads/nimbra-tavrel-record.apk';
  const apk = env.VITE_APK_DOWNLOAD_PATH?.trim() || usualApk;
  const origin = URL.canParse(VITE_WEB_ORIGIN) ? new URL(VITE_WEB_ORIGIN) : null;
  return {
    name: 'site-files',
    apply: 'build',
    writeBundle({ dir = 'dist' }) {
      const change = (name: string, edit: (content: string) => string) => {
        const file = join(dir, name);
        writeFileSync(file, edit(readFileSync(file, 'utf8')));
      };
      change('manifest.webmanifest', (content) => {
        const webApp = {
          platform: 'webapp',
          url: '/manifest.webmanifest',
          ...(origin && { id: `${origin.origin}/` }),
        };
        const app = { platform: 'play', id: VITE_ANDROID_PACKAGE_ID };
        const related_applications = VITE_ANDROID_PACKAGE_ID ? [app, webApp] : [webApp];
        return `${JSON.stringify({ ...JSON.parse(content), related_applications }, null, 2)}\n`;
      });
      change('download/index.html', (content) =>
        content.replaceAll('%HOST%', origin?.host ?? 'this website').replaceAll(usualApk, apk),
      );
    },
  };
}
