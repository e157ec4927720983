/** A browser doesn't report whether the user has really printed. So it only returns "handedOver" or "failed". */
type PrintOutcome = 'printed' | 'handedOver' | 'failed';

/**
 * Contains what is printed. It is only removed by the next print, because the print dialog of a phone still reads it
 * long after `print` has returned.
 */
let printFrame: HTMLIFrameElement | undefined;

function createPrintWindow(): Window {
  printFrame?.remove();
  printFrame = Object.assign(document.createElement('iframe'), { id: 'printFrame', inert: true, ariaHidden: 'true' });
  printFrame.style.cssText = 'position:fixed;left:-200vw;width:100vw;height:0;border:0';
  return document.body.appendChild(printFrame).contentWindow!;
}

const waitForStyleSheet = (link: HTMLLinkElement) =>
  new Promise((resolve) => Object.assign(link, { onload: resolve, onerror: resolve }));

/** Also copies the colours that the office has configured. */
async function copyStyles(printedDocument: Document): Promise<void> {
  const styleSheets = [...document.querySelectorAll('style, link[rel=stylesheet]')].map((sheet) =>
    sheet.cloneNode(true),
  );
  printedDocument.documentElement.style.cssText = document.documentElement.style.cssText;
  printedDocument.body.style.cssText = 'height:auto;overflow:visible;position:static;background:none';
  const loading = styleSheets.filter((sheet) => sheet instanceof HTMLLinkElement).map(waitForStyleSheet);
  printedDocument.head.append(...styleSheets);
  await Promise.all(loading);
}

export const printer = {
  isAvailable: (): boolean => typeof globalThis.print === 'function',

  /** Pass a copy of the element, because `content` is moved out of the page into a separate document. */
  async print(content: Node, jobName: string): Promise<PrintOutcome> {
    const printWindow = createPrintWindow();
    printWindow.document.write('<!doctype html><body>');
    printWindow.document.close();
    printWindow.document.title = jobName;
    printWindow.document.body.append(content);
    await copyStyles(printWindow.document);
    await Promise.allSettled([...printWindow.document.images].map((image) => image.decode()));
    try {
      printWindow.print();
      return 'handedOver';
    } catch {
      return 'failed';
    }
  },
};
