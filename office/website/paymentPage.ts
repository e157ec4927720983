import { html } from './html';
import { officePage } from './officePage';

/** At a real company, this is the page of its payment provider. */
export const paymentPage = (query: URLSearchParams): string =>
  officePage(
    'Payment portal',
    html`This is practice: no money changes hands.`,
    html`<section>
      <h2>Job ${query.get('default_job.jonumber') ?? ''}</h2>
      <p>Invoice: ${query.get('default_trinvoicenumber.value') ?? 'none chosen'}</p>
    </section>`,
  );
