import { html } from 'lit';
import { photoButtons, photoStrip } from '#core/media/photoViews';
import { signature, signatureBox } from '#core/media/signature';
import { plainDates } from '#values/time/dates';

const request = { ref: 'CatalogueSign', desc: 'Catalogue', isJob: false };

/** What the user adds here belongs to the day, and not to a job. */
export function mediaPart() {
  const owner = { rp: plainDates.toIso(), ref: 'Catalogue' };
  return html`
    <h2 class="heading">photoButtons</h2>
    <div class="rowActions">${photoButtons({ ...owner, desc: 'Catalogue' })}</div>
    <h2 class="heading">photoStrip</h2>
    ${photoStrip(owner)}
    <h2 class="heading">signatureBox</h2>
    ${signatureBox(request, { open: () => signature.init(request) })}`;
}
