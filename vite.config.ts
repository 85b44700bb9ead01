import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';

const source = fileURLToPath(new URL('./src', import.meta.url));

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

export default defineConfig(({ mode }) => ({
  plugins: [react(), process.env.SHELL_STAND_IN ? shellStandIn : null],
  resolve: { alias: { '@': source } },
  base: mode === 'shell' ? './' : '/',
  build: { outDir: mode === 'shell' ? 'dist-shell' : 'dist', manifest: true, target: 'es2022' },
  server: { port: 5173, proxy: { '/api': process.env.SCHOOL_SERVER ?? 'http://127.0.0.1:4310' } },
}));
