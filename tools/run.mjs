// The commands of the project, such as `npm start`. Each one first installs the packages if they are missing or
// outdated, so that a new machine needs no other command.
import { execFile, spawnSync } from 'node:child_process';
import { existsSync, lstatSync, mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

// The practice office uses modules of the app, which can only be imported if the configuration is bundled first. Hide
// the warning about that.
process.env.VITE_CONFIG_NATIVE_IGNORE_WARNING = 'true';
process.chdir(fileURLToPath(new URL('..', import.meta.url)));

function exitWithMessage(message) {
  console.error(`\n  ${message}\n`);
  process.exit(1);
}

/** If the program fails, the whole command ends. */
function run(program, ...args) {
  const { status } = spawnSync(program, args, { stdio: 'inherit', shell: process.platform === 'win32' });
  if (status !== 0) process.exit(status ?? 1);
}

/** With an older version, the build tools fail with errors that don't say why. */
function checkNodeVersion() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  const firstMinor = { 20: 19, 22: 12 }[major] ?? 0;
  if (major < 20 || major === 21 || minor < firstMinor) {
    exitWithMessage(
      `Tavu needs Node.js 20.19, 22.12 or later. This is ${process.versions.node}: https://nodejs.org has newer ones.`,
    );
  }
}

function installPackages() {
  // A linked folder belongs to another checkout. Installing would first empty it.
  if (lstatSync('node_modules', { throwIfNoEntry: false })?.isSymbolicLink()) return;
  const installedLockFile = 'node_modules/.package-lock.json';
  const isUpToDate =
    existsSync(installedLockFile) && statSync(installedLockFile).mtimeMs >= statSync('package-lock.json').mtimeMs;
  if (isUpToDate) return;
  console.log('Installing what the project needs …');
  run('npm', 'ci', '--include=dev', '--loglevel=error');
}

async function serve(startServer) {
  const port = process.env.PORT || 8080;
  if (!/^\d{1,5}$/.test(port) || port > 65535)
    exitWithMessage(`PORT is "${port}", but a port is a number up to 65535.`);
  const server = await startServer().catch(({ message }) =>
    exitWithMessage(`${message}. Another port can be chosen: PORT=${Number(port) + 1} npm run ${process.argv[2]}`),
  );
  const [address] = server.resolvedUrls.local;
  console.log(`\n  Tavu and its practice office: ${address}`);
  console.log('  Practice users: JS (surveyor) and KB (crew), password practice');
  console.log(`  What the office holds:        ${address}office/\n`);
}

/** Otherwise only new devices would report an error in `config.json`, and not say where it is. */
const checkConfigFile = () => run('npx', 'biome', 'lint', '--log-level=error', 'public/config.json');

let testBuild;

/**
 * Builds the app while other checks are running. Each test run has a folder of its own for that, so that several can
 * run at the same time.
 */
function startTestBuild() {
  const folder = mkdtempSync(join(tmpdir(), 'tavu-build-'));
  process.env.TAVU_BUILD = folder;
  const args = ['build', '--mode', 'test', '--outDir', folder, '--emptyOutDir', '--bypass-lock', '--logLevel', 'warn'];
  testBuild = new Promise((resolve) => {
    const builder = execFile('node', ['node_modules/vite/bin/vite.js', ...args], (error, output, errorOutput) => {
      process.stderr.write(output + errorOutput);
      if (error) process.exit(1);
      resolve();
    });
    process.on('exit', () => {
      builder.kill();
      rmSync(folder, { recursive: true, force: true, maxRetries: 9 });
    });
  });
}

/** What follows the command is passed on, such as the name of a test file. */
async function runBrowserTests(...options) {
  if (!testBuild) startTestBuild();
  const { ensureChromium } = await import('./chromium.mjs');
  ensureChromium();
  await testBuild;
  run('npx', 'playwright', 'test', '--output', `test-results/${process.pid}`, ...options, ...process.argv.slice(3));
}

/** `npm run journey` runs the tests in the browser, and `npm run bench` measures the speed. */
const commands = {
  async start() {
    checkConfigFile();
    const { build, preview } = await import('vite');
    console.log('Building the app …');
    await build({ logLevel: 'warn' });
    await serve(preview);
  },

  build() {
    checkConfigFile();
    run('npx', 'vite', 'build', '--logLevel', 'warn');
  },

  async dev() {
    const { createServer } = await import('vite');
    const server = await createServer();
    await serve(() => server.listen());
  },

  async test() {
    startTestBuild();
    run('npx', 'tsc', '--noEmit');
    run('npx', 'biome', 'ci', '--error-on-warnings');
    // Stop after 5 failures, so that a change that breaks a lot is reported soon.
    run('npx', 'vitest', 'run', '--bail', '5');
    await runBrowserTests();
  },

  fix: () => run('npx', 'biome', 'check', '--write'),
  journey: () => runBrowserTests(),
  pictures: () => runBrowserTests('--config', 'tests/pictures/playwright.config.ts'),
  bench: () => runBrowserTests('--config', 'tests/bench/playwright.config.ts'),
};

checkNodeVersion();
installPackages();
await commands[process.argv[2]]();
