import { fileURLToPath } from 'node:url';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { breakpointStyles } from './tools/breakpointStyles.ts';
import { chromiumArgs, chromiumPath } from './tools/chromium.ts';

// Tests read numbers and dates as English writes them, whatever this computer speaks.
Object.assign(process.env, { LC_ALL: 'en_US.UTF-8', LANGUAGE: 'en' });

const alias = { '@': fileURLToPath(new URL('./src', import.meta.url)) };

export default defineConfig({
  test: {
    projects: [
      {
        resolve: { alias },
        test: {
          name: 'journeys',
          environment: 'node',
          include: ['journeys/*.test.ts'],
          globalSetup: 'server/seededSchools.ts',
          // One process opens the server and a browser once for all of its files.
          isolate: false,
          // A page gives up a request after 20 seconds: with more of them at once, a busy machine would need as long.
          maxConcurrency: 2,
          testTimeout: 300_000,
          hookTimeout: 300_000,
          // As long as a page waits for what a journey presses.
          expect: { poll: { timeout: 120_000 } },
        },
      },
      {
        resolve: { alias },
        test: {
          name: 'engines',
          environment: 'node',
          include: ['journeys/engines/*.test.ts'],
          globalSetup: 'server/seededSchools.ts',
          testTimeout: 600_000,
          hookTimeout: 300_000,
          expect: { poll: { timeout: 120_000 } },
        },
      },
      {
        resolve: { alias },
        test: {
          name: 'server',
          environment: 'node',
          include: ['server/**/*.test.ts'],
          globalSetup: 'server/seededSchools.ts',
          setupFiles: ['src/app/testPatience.ts'],
          // Loading the server takes longer than most of its tests, so a process loads it once for all of its files.
          isolate: false,
          testTimeout: 300_000,
          hookTimeout: 300_000,
          expect: { poll: { timeout: 60_000 } },
        },
      },
      {
        resolve: { alias },
        test: {
          name: 'rules',
          environment: 'node',
          include: ['src/**/*.test.ts', 'tools/**/*.test.ts'],
          globalSetup: 'server/seededSchools.ts',
          setupFiles: ['src/app/testPatience.ts'],
          testTimeout: 300_000,
          hookTimeout: 300_000,
          expect: { poll: { timeout: 60_000 } },
        },
      },
      {
        resolve: { alias },
        css: breakpointStyles,
        // Papers embed the seals from there, which a server that also offers them warns about.
        publicDir: false,
        // Found late, a package makes the page reload in the middle of a test.
        optimizeDeps: {
          include: [
            '@vladmandic/human',
            'chess.js',
            'dompurify',
            'fflate',
            'jsqr',
            'lucide-react',
            'pdfjs-dist/legacy/build/pdf.mjs',
            'qrcode',
            'react',
            'react-dom',
            'react-dom/client',
            'react-router',
            'react/jsx-dev-runtime',
          ],
        },
        test: {
          name: 'screens',
          include: ['src/**/*.test.tsx'],
          setupFiles: [
            'src/app/testPatience.ts',
            'src/app/http/testStores.ts',
            'src/app/ui/styles/testStyles.ts',
            'src/app/ui/testHand.ts',
          ],
          // Patience for a busy machine; speed is measured elsewhere.
          testTimeout: 300_000,
          expect: { poll: { timeout: 60_000 } },
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({
              launchOptions: { executablePath: chromiumPath(), args: chromiumArgs },
              actionTimeout: 60_000,
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
    ],
  },
});
