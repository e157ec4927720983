import { test } from '../onDisk';
import { reportRatio } from '../report';

test('a folder with 5,000 messages opens fast', async ({ phone }) => {
  await phone.startWork();
  const appModules = await phone.appModules();
  const times = await appModules.evaluate(async ({ bench, chat, navigate }) => {
    const createMessages = (chfolder: string, length: number) =>
      Array.from({ length }, (_, index) => ({
        chfolder,
        chsubject: `Message ${index}`,
        chmessage: 'The lift is booked. '.repeat(20),
        chdateiso: `2024-03-${10 + (index % 20)}`,
        chtimeint: String(1000 + (index % 59)),
      }));
    await chat.save(createMessages('saved', 5000), { bypass: true });
    await chat.save(createMessages('drafts', 100), { bypass: true });
    const measureOpening = (folder: string) => async () => {
      await navigate.toPage('about.html');
      return bench.measureTime(async () => {
        await navigate.toPage(`messages.html?folder=${folder}`);
        while (!document.querySelector('#messagesList .item')) await new Promise((resolve) => setTimeout(resolve));
        // To read a size makes the browser lay out the page, which belongs to the time of the opening.
        return document.body.offsetHeight;
      });
    };
    return bench.compare(9, { '5,000': measureOpening('saved'), '100 only': measureOpening('drafts') });
  });
  reportRatio('A folder of 5,000 messages, and one of 100', times, 2);
});
