import { test } from '../onDisk';
import { reportRatio } from '../report';

test('a full folder', async ({ phone }) => {
  await phone.startWork();
  const appModules = await phone.appModules();
  const times = await appModules.evaluate(async ({ bench, chat, navigate }) => {
    const letter = (chfolder: string) => (_: unknown, place: number) => ({
      chfolder,
      chsubject: `Message ${place}`,
      chmessage: 'The lift is booked. '.repeat(20),
      chdateiso: `2024-03-${10 + (place % 20)}`,
      chtimeint: String(1000 + (place % 59)),
    });
    await chat.save(Array.from({ length: 5000 }, letter('saved')), { bypass: true });
    await chat.save(Array.from({ length: 100 }, letter('drafts')), { bypass: true });
    const open = (folder: string) => async () => {
      await navigate.toPage('about.html');
      return bench.measureTime(async () => {
        await navigate.toPage(`messages.html?folder=${folder}`);
        while (!document.querySelector('#messagesList .item')) await new Promise((next) => setTimeout(next));
        return document.body.offsetHeight;
      });
    };
    return bench.compare(9, { '5,000': open('saved'), '100 only': open('drafts') });
  });
  reportRatio('A folder of 5,000 messages, and one of 100', times, 2);
});
