/*
 * Loads the configuration several times with a replaced `fetch`; the loads of a test build on each
 * other, because a usable reply is stored for the next one.
 */
import { expect, it, vi } from 'vitest';
import { config } from './config';

const mockReply = (text: string) => vi.stubGlobal('fetch', async () => new Response(text));

// The last text is valid JSON, but `defaults` only inherits `constructor`, so no known setting
// remains.
it.each([
  '<!DOCTYPE html><html>Welcome to Hotel Seaview</html>',
  '{"serviceUrl":"https://off',
  '{"status":"maintenance","constructor":"x"}',
])('keeps the last settings if something else is received: %s', async (text) => {
  mockReply('{"serviceUrl":"https://office.example/","companyCode":"lantern"}');
  await config.load();
  mockReply(text);
  await config.load();
  expect(config).toMatchObject({ serviceUrl: 'https://office.example', companyCode: 'lantern' });
});

it('does not wait for settings that arrive late, but uses them from the next start on', async () => {
  mockReply('{"serviceUrl":"https://old.example"}');
  await config.load();
  let sendReply = (_: Response) => {};
  const lateReply = new Promise<Response>((resolve) => {
    sendReply = resolve;
  });
  // Two loads get this reply, and a body can be read only once, hence the clone.
  vi.stubGlobal('fetch', async () => (await lateReply).clone());
  // Settings are already stored, so this waits at most 500 ms instead of 5000.
  await config.load();
  expect(config.serviceUrl).toBe('https://old.example');
  sendReply(new Response('{"serviceUrl":"https://new.example/vantrelle.aspx"}'));
  await config.load();
  expect(config.serviceUrl).toBe('https://new.example');
});
