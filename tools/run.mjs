// The project's commands. Each first installs what is missing, so that one command is enough on a fresh machine.
import { spawnSync } from 'node:child_process';
import { existsSync, statSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

// The office shares modules with the app, so the configuration is bundled before it runs.
process.env.VITE_CONFIG_NATIVE_IGNORE_WARNING = 'true';
process.chdir(fileURLToPath(new URL('..', import.meta.url)));

function run(command, ...args) {
  const { status } = spawnSync(command, args, { stdio: 'inherit', shell: process.platform === 'win32' });
  if (status !== 0) process.exit(status ?? 1);
}

function install() {
  const installed = 'node_modules/.package-lock.json';
  const fresh = existsSync(installed) && statSync(installed).mtimeMs >= statSync('package-lock.json').mtimeMs;
  if (!fresh) run('npm', 'ci');
}

const commands = {
  async start() {
    const { build, preview } = await import('vite');
    await build({ logLevel: 'warn' });
    const server = await preview();
    const [address] = server.resolvedUrls?.local ?? [];
    console.log(`\n  Tavu and its practice office: ${address}`);
    console.log('  Practice users: JS (surveyor) and KB (crew), password practice');
    console.log(`  What the office holds:        ${address}office/\n`);
  },

  dev() {
    run('npx', 'vite');
  },

  async test() {
    const { ensureChromium } = await import('./chromium.mjs');
    ensureChromium();
    run('npx', 'tsc', '--noEmit');
    run('npx', 'biome', 'ci', '--error-on-warnings');
    run('npx', 'vitest', 'run');
    run('npx', 'vite', 'build', '--mode', 'test', '--logLevel', 'warn');
    run('npx', 'playwright', 'test');
  },

  async bench() {
    const { ensureChromium } = await import('./chromium.mjs');
    ensureChromium();
    run('npx', 'vite', 'build', '--mode', 'test', '--logLevel', 'warn');
    run('npx', 'playwright', 'test', '--config', 'tests/bench/playwright.config.ts');
  },
};

install();
await commands[process.argv[2]]();
