import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { VitePWA, type VitePWAOptions } from 'vite-plugin-pwa';
import { defineConfig } from 'vitest/config';
import { practiceOffice } from './office/plugin';
import { licenceNotices } from './tools/licenceNotices';

const { version } = JSON.parse(readFileSync(new URL('./package.json', import.meta.url), 'utf8'));

/** The addresses of the office. The service worker must not reply to them with the app's start page. */
const officeAddresses = [/^\/office/, /^\/vantrelle\.aspx/, /^\/config\.json/];

/** The security rules that can't be in the `Content-Security-Policy` of `index.html`. */
const headers = { 'Content-Security-Policy': "frame-ancestors 'none'", 'X-Content-Type-Options': 'nosniff' };

/**
 * Adds the checksum of each file to the list that the service worker downloads. A device then only installs a new
 * version if all its files are correct. While somebody copies a version to the server, files may still be missing, and
 * many servers reply with the start page in place of a missing file.
 */
function addChecksums({ workbox }: Pick<VitePWAOptions, 'workbox'>): void {
  const addChecksum = ({ url, size }: { url: string; size: number }) => {
    const file = readFileSync(join(workbox.globDirectory!, url));
    const integrity = `sha256-${createHash('sha256').update(file).digest('base64')}`;
    return { url, size, integrity, revision: integrity };
  };
  workbox.manifestTransforms = [(files) => ({ manifest: files.map(addChecksum) })];
  // The plugin would add the icons and the manifest again, without checksums. They are already in the list.
  workbox.additionalManifestEntries = [];
}

export default defineConfig(({ mode }) => ({
  define: { __APP_VERSION__: JSON.stringify(version) },
  server: {
    port: Number(process.env.PORT || 8080),
    host: true,
    headers,
    // Otherwise a build for the tests would reload the page of a developer.
    watch: { ignored: ['**/dist*/**', '**/test-results/**'] },
  },
  preview: { port: Number(process.env.PORT || 8080), host: true, strictPort: true, headers },
  plugins: [
    practiceOffice(),
    licenceNotices(),
    VitePWA({
      // Use a new version only when the app is opened the next time. A reload would delete what the user is entering.
      registerType: 'prompt',
      injectRegister: null,
      // IIS doesn't send files with the usual ending ".webmanifest", and the service worker needs all files of the app.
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
        // Use the service worker from the first visit on, so that all pages open offline, also those not loaded yet.
        clientsClaim: true,
        globPatterns: ['**/*.{js,css,html,wasm,svg,png,xml,ttf}', 'manifest.json'],
        maximumFileSizeToCacheInBytes: 8_000_000,
        navigateFallbackDenylist: officeAddresses,
        // Put the library into the service worker itself. As a separate file, it could be missing on the server.
        inlineWorkboxRuntime: true,
      },
      integration: { beforeBuildServiceWorker: addChecksums },
    }),
  ],
  worker: { format: 'es', rollupOptions: { checks: { bundlerTimings: false } } },
  build: {
    target: 'es2022',
    chunkSizeWarningLimit: 900,
    rollupOptions: {
      checks: { bundlerTimings: false },
      // In a build for tests, a second entry gives them access to the modules of the running app.
      input: { main: 'index.html', ...(mode === 'test' && { handle: 'tests/handle.ts' }) },
      preserveEntrySignatures: 'exports-only',
      output: {
        entryFileNames: ({ name }) => (name === 'handle' ? 'handle.js' : 'assets/[name]-[hash].js'),
        // Many web servers don't send ".mjs" files as scripts, so browsers refuse the worker of the PDF viewer.
        assetFileNames: ({ names }) => `assets/[name]-[hash]${names[0]?.endsWith('.mjs') ? '.js' : '[extname]'}`,
      },
    },
  },
  test: {
    include: ['scripts/**/*.test.ts', 'office/**/*.test.ts', 'templates/**/*.test.ts', 'tools/*.test.ts'],
    isolate: false,
    setupFiles: ['tests/support/resetModules.ts', 'tests/support/setup.ts'],
    sequence: { setupFiles: 'list' },
    // In UTC, tests wouldn't notice if a local time is confused with a UTC time. Brisbane has no daylight saving time.
    env: { TZ: 'Australia/Brisbane' },
    // The time limits are long, so that tests don't fail on a busy machine, but only if something hangs.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 50_000 } },
    // Hide the messages of packages about errors that tests cause on purpose. They would hide the real ones.
    onConsoleLog: (text) =>
      !/^(sqlite3_step\(\)|Lit is in dev mode|Capacitor plugin .* already registered|Not JSON:)/.test(text),
  },
}));
