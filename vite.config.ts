import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

const source = fileURLToPath(new URL('./src', import.meta.url));

export default defineConfig(({ mode }) => ({
  plugins: [react()],
  resolve: { alias: { '@': source } },
  base: mode === 'shell' ? './' : '/',
  build: { outDir: mode === 'shell' ? 'dist-shell' : 'dist', manifest: true, target: 'es2022' },
  server: { port: 5173, proxy: { '/api': 'http://127.0.0.1:4310' } },
}));
