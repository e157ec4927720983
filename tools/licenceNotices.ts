import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'vite';

/** What packages contain of others without a file that says so. The texts of these licences come with other packages. */
const within = `Inside these packages:
core-js (pdfjs-dist), MIT, Copyright (c) 2013-2025 Denis Pushkarev, 2025-2026 CoreJS Company
regenerator-runtime (dompurify), MIT, Copyright (c) 2014-present Facebook, Inc.
Brotli's decoder (brotli), Apache-2.0, Copyright 2013 Google Inc.
ZXing-C++ (zxing-wasm), Apache-2.0, Copyright 2016 ZXing authors, 2019 Axel Waggershauser
libzueci (zxing-wasm), BSD-3-Clause, Copyright (C) 2022 gitlost
Emscripten (each .wasm file), MIT, Copyright (c) 2010-2014 Emscripten authors
musl (each .wasm file), MIT, Copyright (c) 2005-2020 Rich Felker, et al.
`;

/** These tools leave code of their own in the app. */
const isInApp = (path: string) => /\/(vite|rolldown|workbox-[^/]+)$/.test(path);

function noticeOf(path: string): string {
  const { name, version, license, author } = JSON.parse(readFileSync(join(path, 'package.json'), 'utf8'));
  const texts = readdirSync(path, { recursive: true, withFileTypes: true })
    .filter((file) => file.isFile() && /licen[cs]e|notice/i.test(file.name))
    .map((file) => readFileSync(join(file.parentPath, file.name), 'utf8'));
  const heading = [`${name} ${version}`, license, author?.name ?? author].filter(Boolean).join(', ');
  return [heading, ...texts].join('\n\n');
}

/**
 * Licences ask for their notice in each copy of the app. They are taken from the list of packages, as the bundler doesn't see
 * what a `.wasm` file or the service worker is made of.
 */
export const licenceNotices = (): Plugin => ({
  name: 'notices',
  generateBundle() {
    const { packages } = JSON.parse(readFileSync('package-lock.json', 'utf8'));
    // What is for other systems only isn't installed.
    const paths = Object.keys(packages).filter(
      (path) => path && existsSync(path) && (!packages[path].dev || isInApp(path)),
    );
    const source = [...paths.map(noticeOf), within].join(`\n\n${'='.repeat(80)}\n`);
    this.emitFile({ type: 'asset', fileName: 'notices.txt', source });
  },
});
