/*
 * Shows the pages of a PDF as canvases in a dialog with zoom and export. `showPdf` first opens the
 * PDF behind a spinner; if that fails, `showUnreadablePdf` logs and reports the error, and no
 * dialog appears. Otherwise, `showPdf` waits until the user closes the dialog.
 */
import '#styles/shared/media.css';
import { signal } from '@preact/signals-core';
import { html } from 'lit';
import { button } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { spinner } from '#core/view/dialogs/spinner';
import { database } from '#database/database';
import { downloadOrShare } from '../downloadOrShare';

const MIN_ZOOM = 1;
const MAX_ZOOM = 3;

export async function showUnreadablePdf(error: unknown): Promise<undefined> {
  database.logError(`PDF: ${error}`);
  const text = 'The PDF could not be displayed. Please check your default PDF application and try again.';
  await message.alert(text, { title: 'Error loading PDF' });
}

/** Resolves when the dialog is closed. The user can export the PDF under `name`. */
export async function showPdf(name: string, content: Blob, title = name): Promise<void> {
  // The PDF library is large, so it is only loaded when the first PDF is shown.
  const pages = await spinner
    .showDuring(async () => (await import('./pdfPages')).openPdf(content))
    .catch(showUnreadablePdf);
  if (!pages) return;
  const zoom = signal(MIN_ZOOM);
  // Doesn't check the limits itself: the buttons are disabled at `MIN_ZOOM` and `MAX_ZOOM`. Steps
  // of 0.5 from 1 reach 3 exactly (1, 1.5, 2, 2.5, 3), so a new step size has to hit both limits
  // too.
  const zoomBy = (step: number) => () => {
    zoom.value += step;
  };
  await modals.show<void>((close) => ({
    title,
    layout: 'full',
    content: html`<div class="mediaWindow">
      <div class="pdfPages" tabindex="0" style="--zoom:${zoom.value}">${pages.canvases}</div>
      <div class="mediaTools">
        ${button({ text: 'Smaller', icon: 'minus', iconOnly: true, allowsDoubleTap: true, run: zoomBy(-0.5), enabled: zoom.value > MIN_ZOOM })}
        <output>${zoom.value * 100}%</output>
        ${button({ text: 'Larger', icon: 'plus', iconOnly: true, allowsDoubleTap: true, run: zoomBy(0.5), enabled: zoom.value < MAX_ZOOM })}
      </div>
    </div>`,
    buttons: [
      { text: 'Export', run: () => downloadOrShare(name, content) },
      { text: 'Close', run: () => close() },
    ],
  }));
  // Has to wait for the end of the dialog, which displays the canvases of `pages` until then.
  pages.close();
}
