// The project's commands. Each first installs what is missing, so that one command is enough on a fresh machine.
import { execFile, spawnSync } from 'node:child_process';
import { existsSync, lstatSync, mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

// The office shares modules with the app, so the configuration is bundled before it runs.
process.env.VITE_CONFIG_NATIVE_IGNORE_WARNING = 'true';
process.chdir(fileURLToPath(new URL('..', import.meta.url)));

function stop(reason) {
  console.error(`\n  ${reason}\n`);
  process.exit(1);
}

function run(command, ...args) {
  const { status } = spawnSync(command, args, { stdio: 'inherit', shell: process.platform === 'win32' });
  if (status !== 0) process.exit(status ?? 1);
}

/** The build tools fail on older ones with errors that nobody understands. */
function checkNode() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  const first = { 20: 19, 22: 12 }[major] ?? 0;
  if (major < 20 || major === 21 || minor < first) {
    stop(
      `Tavu needs Node.js 20.19, 22.12 or later. This is ${process.versions.node}: https://nodejs.org has newer ones.`,
    );
  }
}

function install() {
  // A linked folder is somebody else's: installing would empty it.
  if (lstatSync('node_modules', { throwIfNoEntry: false })?.isSymbolicLink()) return;
  const installed = 'node_modules/.package-lock.json';
  const fresh = existsSync(installed) && statSync(installed).mtimeMs >= statSync('package-lock.json').mtimeMs;
  if (fresh) return;
  console.log('Installing what the project needs …');
  run('npm', 'ci', '--include=dev', '--loglevel=error');
}

/** Opens the server and says where it is. */
async function serve(open) {
  const port = process.env.PORT || 8080;
  if (!/^\d{1,5}$/.test(port) || port > 65535) stop(`PORT is "${port}", but a port is a number up to 65535.`);
  const server = await open().catch(({ message }) =>
    stop(`${message}. Another port can be chosen: PORT=${Number(port) + 1} npm run ${process.argv[2]}`),
  );
  const [address] = server.resolvedUrls.local;
  console.log(`\n  Tavu and its practice office: ${address}`);
  console.log('  Practice users: JS (surveyor) and KB (crew), password practice');
  console.log(`  What the office holds:        ${address}office/\n`);
}

/** A comma too many there would be told by new phones only, and in other words. */
const checkSettings = () => run('npx', 'biome', 'lint', '--log-level=error', 'public/config.json');

let built;

/**
 * Each run builds the app into a folder of its own and serves it on a free port: several can go at once. The build goes on
 * beside what is run next, and is heard by whoever waits for it.
 */
function startBuild() {
  const folder = mkdtempSync(join(tmpdir(), 'tavu-build-'));
  process.env.TAVU_BUILD = folder;
  const args = ['build', '--mode', 'test', '--outDir', folder, '--emptyOutDir', '--bypass-lock', '--logLevel', 'warn'];
  built = new Promise((resolve) => {
    const builder = execFile('node', ['node_modules/vite/bin/vite.js', ...args], (error, output, complaints) => {
      process.stderr.write(output + complaints);
      if (error) process.exit(1);
      resolve();
    });
    process.on('exit', () => {
      builder.kill();
      rmSync(folder, { recursive: true, force: true, maxRetries: 9 });
    });
  });
}

async function inBrowser(...options) {
  if (!built) startBuild();
  const { ensureChromium } = await import('./chromium.mjs');
  ensureChromium();
  await built;
  run('npx', 'playwright', 'test', '--output', `test-results/${process.pid}`, ...options, ...process.argv.slice(3));
}

const commands = {
  async start() {
    checkSettings();
    const { build, preview } = await import('vite');
    console.log('Building the app …');
    await build({ logLevel: 'warn' });
    await serve(preview);
  },

  build() {
    checkSettings();
    run('npx', 'vite', 'build', '--logLevel', 'warn');
  },

  async dev() {
    const { createServer } = await import('vite');
    const server = await createServer();
    await serve(() => server.listen());
  },

  async test() {
    startBuild();
    run('npx', 'tsc', '--noEmit');
    run('npx', 'biome', 'ci', '--error-on-warnings');
    // A change that breaks much is told soon.
    run('npx', 'vitest', 'run', '--bail', '5');
    await inBrowser();
  },

  fix: () => run('npx', 'biome', 'check', '--write'),
  journey: () => inBrowser(),
  pictures: () => inBrowser('--config', 'tests/pictures/playwright.config.ts'),
  bench: () => inBrowser('--config', 'tests/bench/playwright.config.ts'),
};

checkNode();
install();
await commands[process.argv[2]]();
