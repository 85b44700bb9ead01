import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';
import { breakpointStyles } from './tools/breakpointStyles.ts';
import { oldestBrowsers } from './tools/oldestBrowsers.ts';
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
 * Large libraries that few people need have folders of their own: they aren't stored on the device before that. The
 * document viewer's files keep their names, by which some of them look for others.
 */
const foldersOfLibraries = { 'pdfjs-dist': 'pdf/', '@vladmandic/human': 'face/' };
const folderOf = (files: readonly string[]) =>
  Object.entries(foldersOfLibraries).find(([library]) => files.some((name) => name.includes(library)))?.[1] ??
  '';
/**
 * A weak connection makes each request wait, so what a fresh device shows first comes in few files. A group takes the
 * files that match and all that these import, unless a group above has it. The first one is the start and the sign-in
 * page, without what only the workspace needs. Every other page has a file of its own, and shares the last two.
 */
const sharedFiles = [
  { name: 'index', test: /\/index\.html$/ },
  { name: 'workspace', test: /\/(RoutedPages|AppShell|home\/dashboard\/DashboardPage)\.tsx$/ },
  { name: 'icons', test: /\/lucide-react\// },
  { name: 'pages', minShareCount: 20 },
];

/** The start script names all files: a character less in each digest makes it half a kilobyte smaller. */
const output = {
  assetFileNames: ({ originalFileNames }: { originalFileNames: string[] }) => {
    const folder = folderOf(originalFileNames);
    return folder ? `assets/${folder}[hash:7]/[name][extname]` : 'assets/[name]-[hash:7][extname]';
  },
  chunkFileNames: ({ moduleIds }: { moduleIds: string[] }) =>
    `assets/${folderOf(moduleIds)}[name]-[hash:7].js`,
  codeSplitting: { groups: sharedFiles },
};

const schoolServer = process.env.SCHOOL_SERVER ?? `http://127.0.0.1:${process.env.PORT ?? 4310}`;

export default defineConfig(({ command, mode }) => ({
  css: breakpointStyles,
  plugins: [react(), siteFiles(mode), mode === 'shell-demo' ? shellStandIn : null],
  resolve: { alias: { '@': file('./src'), ...(command === 'build' && routerForUsers) } },
  base: mode.startsWith('shell') ? './' : '/',
  build: {
    outDir: mode.startsWith('shell') ? `dist-${mode}` : 'dist',
    manifest: true,
    target: oldestBrowsers,
    // Browsers that don't know it load the same files a moment later.
    modulePreload: { polyfill: false },
    // Only the library of the face check is as large; what pages load is watched by tools/bundle-report.ts.
    chunkSizeWarningLimit: 1_600,
    rollupOptions: { output },
  },
  worker: { format: 'es', rollupOptions: { output: { entryFileNames: 'assets/pdf/[name]-[hash:7].js' } } },
  server: {
    port: 5173,
    proxy: { '/api': schoolServer },
    // On Windows, the lock of a database can't be removed while its folder is watched.
    watch: { ignored: '**/.data/**' },
  },
}));
