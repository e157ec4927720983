/** A browser does not tell whether its dialog ended on paper: it has only `handedOver` and `failed`. */
type PrintOutcome = 'printed' | 'handedOver' | 'failed';

/** Stays until the next job: a phone's dialog reads it long after `print` has come back. */
let frame: HTMLIFrameElement | undefined;

function newFrame(): Window {
  frame?.remove();
  frame = Object.assign(document.createElement('iframe'), { id: 'printFrame', inert: true, ariaHidden: 'true' });
  frame.style.cssText = 'position:fixed;left:-200vw;width:100vw;height:0;border:0';
  return document.body.appendChild(frame).contentWindow!;
}

const arrived = (link: HTMLLinkElement) =>
  new Promise((resolve) => Object.assign(link, { onload: resolve, onerror: resolve }));

/** The app's sheets, with the colours that the office has set. */
async function dress(paper: Document): Promise<void> {
  const sheets = [...document.querySelectorAll('style, link[rel=stylesheet]')].map((sheet) => sheet.cloneNode(true));
  paper.documentElement.style.cssText = document.documentElement.style.cssText;
  paper.body.style.cssText = 'height:auto;overflow:visible;position:static;background:none';
  const links = sheets.filter((sheet) => sheet instanceof HTMLLinkElement).map(arrived);
  paper.head.append(...sheets);
  await Promise.all(links);
}

export const printer = {
  isAvailable: (): boolean => typeof globalThis.print === 'function',

  /** Prints the content, which is the printer's from now on, and nothing else of the page. */
  async print(content: Node, jobName: string): Promise<PrintOutcome> {
    const paper = newFrame();
    paper.document.write('<!doctype html><body>');
    paper.document.close();
    paper.document.title = jobName;
    paper.document.body.append(content);
    await dress(paper.document);
    await Promise.allSettled([...paper.document.images].map((image) => image.decode()));
    try {
      paper.print();
      return 'handedOver';
    } catch {
      return 'failed';
    }
  },
};
