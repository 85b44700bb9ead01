import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';
import { breakpointStyles } from './tools/breakpointStyles.ts';

const file = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** Puts the Android shell's stand-in on the page, before the client's own script. */
const shellStandIn: Plugin = {
  name: 'shell-stand-in',
  transformIndexHtml: {
    order: 'pre',
    handler: (html) =>
      html.replace(
        '<script',
        '<script type="module" src="/src/plugins/stand-in/start.ts"></script>\n    <script',
      ),
  },
};

/** The package itself always answers with its build for developers, which is larger and warns on the console. */
const routerForUsers = { 'react-router': file('./node_modules/react-router/dist/production/index.mjs') };

const schoolServer = process.env.SCHOOL_SERVER ?? `http://127.0.0.1:${process.env.PORT ?? 4310}`;

export default defineConfig(({ command, mode }) => ({
  plugins: [breakpointStyles, react(), process.env.SHELL_STAND_IN ? shellStandIn : null],
  resolve: { alias: { '@': file('./src'), ...(command === 'build' && routerForUsers) } },
  base: mode === 'shell' ? './' : '/',
  build: { outDir: mode === 'shell' ? 'dist-shell' : 'dist', manifest: true, target: 'es2022' },
  server: { port: 5173, proxy: { '/api': schoolServer } },
}));
