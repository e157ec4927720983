import { expect, it, vi } from 'vitest';
import { config } from './config';

const answer = (text: string) => vi.stubGlobal('fetch', async () => new Response(text));

it.each([
  '<!DOCTYPE html><html>Welcome to Hotel Seaview</html>',
  '{"serviceUrl":"https://off',
  '{"status":"maintenance","constructor":"x"}',
])('what comes in place of the settings leaves the last good ones alone: %s', async (text) => {
  answer('{"serviceUrl":"https://office.example/","companyCode":"lantern"}');
  await config.load();
  answer(text);
  await config.load();
  expect(config).toMatchObject({ serviceUrl: 'https://office.example', companyCode: 'lantern' });
});

it('holds up no start for settings that come late: they count from the next one', async () => {
  answer('{"serviceUrl":"https://old.example"}');
  await config.load();
  let arrive = (_: Response) => {};
  const late = new Promise<Response>((resolve) => {
    arrive = resolve;
  });
  vi.stubGlobal('fetch', async () => (await late).clone());
  await config.load();
  expect(config.serviceUrl).toBe('https://old.example');
  arrive(new Response('{"serviceUrl":"https://new.example/vantrelle.aspx"}'));
  await config.load();
  expect(config.serviceUrl).toBe('https://new.example');
});
