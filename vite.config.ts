import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';
import { breakpointStyles } from './tools/breakpointStyles.ts';
import { siteFiles } from './tools/siteFiles.ts';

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

/**
 * The document viewer's library has a folder of its own: it isn't stored on the device before a document opens. Its
 * files keep their names, by which some of them look for others.
 */
const isOfViewer = (files: readonly string[]) => files.some((name) => name.includes('pdfjs-dist'));
const output = {
  assetFileNames: ({ originalFileNames }: { originalFileNames: string[] }) =>
    isOfViewer(originalFileNames) ? 'assets/pdf/[hash]/[name][extname]' : 'assets/[name]-[hash][extname]',
  chunkFileNames: ({ moduleIds }: { moduleIds: string[] }) =>
    `assets/${isOfViewer(moduleIds) ? 'pdf/' : ''}[name]-[hash].js`,
};

const schoolServer = process.env.SCHOOL_SERVER ?? `http://127.0.0.1:${process.env.PORT ?? 4310}`;

export default defineConfig(({ command, mode }) => ({
  css: breakpointStyles,
  plugins: [react(), siteFiles(mode), process.env.SHELL_STAND_IN ? shellStandIn : null],
  resolve: { alias: { '@': file('./src'), ...(command === 'build' && routerForUsers) } },
  base: mode === 'shell' ? './' : '/',
  build: {
    outDir: mode === 'shell' ? 'dist-shell' : 'dist',
    manifest: true,
    target: 'es2022',
    rollupOptions: { output },
  },
  server: { port: 5173, proxy: { '/api': schoolServer } },
}));
