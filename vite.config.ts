import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { VitePWA, type VitePWAOptions } from 'vite-plugin-pwa';
import { defineConfig } from 'vitest/config';
import { practiceOffice } from './office/plugin';
import { licenceNotices } from './tools/licenceNotices';

const { version } = JSON.parse(readFileSync(new URL('./package.json', import.meta.url), 'utf8'));

/** Answered by the office, never by the copy of the app that the browser keeps. */
const officeAddresses = [/^\/office/, /^\/vantrelle\.aspx/, /^\/config\.json/];

/** What the app's own policy, in `index.html`, can't say. */
const headers = { 'Content-Security-Policy': "frame-ancestors 'none'", 'X-Content-Type-Options': 'nosniff' };

/**
 * A phone keeps a version only when each file is the one that was built: while it is put on the server, many servers answer a
 * missing script with the start page.
 */
function checkFiles({ workbox }: Pick<VitePWAOptions, 'workbox'>): void {
  const check = ({ url, size }: { url: string; size: number }) => {
    const file = readFileSync(join(workbox.globDirectory!, url));
    const integrity = `sha256-${createHash('sha256').update(file).digest('base64')}`;
    return { url, size, integrity, revision: integrity };
  };
  workbox.manifestTransforms = [(files) => ({ manifest: files.map(check) })];
  // They are among the files.
  workbox.additionalManifestEntries = [];
}

export default defineConfig(({ mode }) => ({
  define: { __APP_VERSION__: JSON.stringify(version) },
  // A build for the tests must not reload the page on which somebody is working.
  server: {
    port: Number(process.env.PORT || 8080),
    host: true,
    headers,
    watch: { ignored: ['**/dist*/**', '**/test-results/**'] },
  },
  preview: { port: Number(process.env.PORT || 8080), host: true, strictPort: true, headers },
  plugins: [
    practiceOffice(),
    licenceNotices(),
    VitePWA({
      // A new version waits until the app is opened the next time: nobody loses a half-filled form to a reload.
      registerType: 'prompt',
      injectRegister: null,
      // IIS hands out no ".webmanifest", and a phone keeps all files of the copy or none.
      manifestFilename: 'manifest.json',
      manifest: {
        name: 'Tavu',
        short_name: 'Tavu',
        description: 'The field app of a removals crew.',
        theme_color: '#0f3d66',
        background_color: '#eef2f5',
        display: 'standalone',
        icons: [{ src: 'include/tavu.svg', sizes: 'any', type: 'image/svg+xml', purpose: 'any' }],
      },
      workbox: {
        // From the first visit on: the pages that are loaded later must open without a network too.
        clientsClaim: true,
        globPatterns: ['**/*.{js,css,html,wasm,svg,png,xml,ttf}', 'manifest.json'],
        maximumFileSizeToCacheInBytes: 8_000_000,
        navigateFallbackDenylist: officeAddresses,
        // A file of its own may be missing too.
        inlineWorkboxRuntime: true,
      },
      integration: { beforeBuildServiceWorker: checkFiles },
    }),
  ],
  worker: { format: 'es', rollupOptions: { checks: { bundlerTimings: false } } },
  build: {
    target: 'es2022',
    chunkSizeWarningLimit: 900,
    rollupOptions: {
      checks: { bundlerTimings: false },
      // Tests and measurements reach the modules of the running app through one more entry.
      input: { main: 'index.html', ...(mode === 'test' && { handle: 'tests/handle.ts' }) },
      preserveEntrySignatures: 'exports-only',
      output: {
        entryFileNames: ({ name }) => (name === 'handle' ? 'handle.js' : 'assets/[name]-[hash].js'),
        // Many web servers don't know ".mjs" as a script, and a browser then refuses the PDF viewer's worker.
        assetFileNames: ({ names }) => `assets/[name]-[hash]${names[0]?.endsWith('.mjs') ? '.js' : '[extname]'}`,
      },
    },
  },
  test: {
    include: ['scripts/**/*.test.ts', 'office/**/*.test.ts', 'templates/**/*.test.ts', 'tools/*.test.ts'],
    isolate: false,
    setupFiles: ['tests/support/resetModules.ts', 'tests/support/setup.ts'],
    sequence: { setupFiles: 'list' },
    // Crews are seldom in UTC, where a local time and a stored one look alike. This place never changes its clocks.
    env: { TZ: 'Australia/Brisbane' },
    // How long something takes says how busy the machine is: only what hangs reaches these limits.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 50_000 } },
    // Failures are among what is tested; the packages' remarks about them would hide the real ones.
    onConsoleLog: (text) =>
      !/^(sqlite3_step\(\)|Lit is in dev mode|Capacitor plugin .* already registered|Not JSON:)/.test(text),
  },
}));
