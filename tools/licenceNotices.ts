import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'vite';

/**
 * Software that is part of a package, although the package has no licence file for it. The texts of these licences are
 * in the notices of other packages.
 */
const embeddedSoftware = `Inside these packages:
core-js (pdfjs-dist), MIT, Copyright (c) 2013-2025 Denis Pushkarev, 2025-2026 CoreJS Company
regenerator-runtime (dompurify), MIT, Copyright (c) 2014-present Facebook, Inc.
Brotli's decoder (brotli), Apache-2.0, Copyright 2013 Google Inc.
ZXing-C++ (zxing-wasm), Apache-2.0, Copyright 2016 ZXing authors, 2019 Axel Waggershauser
libzueci (zxing-wasm), BSD-3-Clause, Copyright (C) 2022 gitlost
Emscripten (each .wasm file), MIT, Copyright (c) 2010-2014 Emscripten authors
musl (each .wasm file), MIT, Copyright (c) 2005-2020 Rich Felker, et al.
`;

/** These build tools add code of their own to the app. */
const addsCodeToApp = (path: string) => /\/(vite|rolldown|workbox-[^/]+)$/.test(path);

function createNotice(path: string): string {
  const { name, version, license, author } = JSON.parse(readFileSync(join(path, 'package.json'), 'utf8'));
  const licenceTexts = readdirSync(path, { recursive: true, withFileTypes: true })
    .filter((file) => file.isFile() && /licen[cs]e|notice/i.test(file.name))
    .map((file) => readFileSync(join(file.parentPath, file.name), 'utf8'));
  const heading = [`${name} ${version}`, license, author?.name ?? author].filter(Boolean).join(', ');
  return [heading, ...licenceTexts].join('\n\n');
}

/**
 * Adds the file `notices.txt` to the app, because the licences of the packages require their notice in each copy. The
 * packages are read from the lock file. The bundler doesn't know all of them, such as the contents of a `.wasm` file.
 */
export const licenceNotices = (): Plugin => ({
  name: 'notices',
  generateBundle() {
    const { packages } = JSON.parse(readFileSync('package-lock.json', 'utf8'));
    // Packages for other operating systems are in the lock file, too, but they aren't installed.
    const paths = Object.keys(packages).filter(
      (path) => path && existsSync(path) && (!packages[path].dev || addsCodeToApp(path)),
    );
    const source = [...paths.map(createNotice), embeddedSoftware].join(`\n\n${'='.repeat(80)}\n`);
    this.emitFile({ type: 'asset', fileName: 'notices.txt', source });
  },
});
