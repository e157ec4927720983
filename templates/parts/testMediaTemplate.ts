import { signal } from '@preact/signals-core';
import { html } from 'lit';
import { media } from '#core/media/media';
import { photoButtons, photoStrip } from '#core/media/photoViews';
import { type Pad, signature, signatureBox, signaturePad } from '#core/media/signature';
import { button } from '#core/view/controls/commands';
import { currentVisit } from '#core/view/pages/visit';
import { dates } from '#values/time/dates';

const request = { ref: 'Catalogue', desc: 'Catalogue', isJob: false };
const pad = signal<Pad | undefined>(undefined);

async function openPad(): Promise<void> {
  const visit = currentVisit();
  pad.value = await visit.keep(signature.pad(request));
  visit.onEnd(() => {
    pad.value = undefined;
  });
}

/** What is taken here is filed under the day, and so with no job. */
export function mediaPart() {
  const owner = { rp: dates.toIso(), ref: 'Catalogue', type: 'Photo' };
  const record = { ...owner, desc: 'Catalogue' };
  return html`
    <h2 class="heading">photoButtons</h2>
    <div class="rowActions">${photoButtons(record, owner)}</div>
    <h2 class="heading">photoStrip</h2>
    ${photoStrip(owner, { add: () => media.takePhoto(record) })}
    <h2 class="heading">signatureBox</h2>
    ${signatureBox(request)}
    <h2 class="heading">signaturePad</h2>
    ${pad.value ? signaturePad(pad.value) : button({ text: 'Sign', run: openPad }, 'wide')}`;
}
