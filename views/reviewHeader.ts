import '#styles/work/reviews.css';
import { html } from 'lit';
import { styleMap } from 'lit/directives/style-map.js';
import { toolbar } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { page } from '#core/view/pages/page';
import { menuColours } from '#forms/menu/menuColours';
import { reviewHeaderForm, type TitledTile } from '#forms/reviews/reviewHeaderForm';
import { translate } from '#session/language/translation';

function reviewTile(tile: TitledTile) {
  const { title, isIncomplete, type } = tile;
  const { cdefault: iconName } = type;
  return html`
    <button type="button" class="tile menuBox" @click=${() => reviewHeaderForm.clickMenu(tile)}>
      <span>${title}</span>
      ${icon(iconName || 'checklist')}
      ${isIncomplete ? html`<small class="reviewIncomplete">${translate('Incomplete')}</small>` : ''}
    </button>`;
}

const { state, commands, listsDailyReviews } = reviewHeaderForm;

export default page(
  reviewHeaderForm,
  { title: 'Review', forceTitle: true, needsJob: (params) => !listsDailyReviews(params) },
  () => {
    const emptyText = state.listsDailyReviews
      ? 'No review has been started today.'
      : 'This job has no reviews yet. Tap "Add" to start one.';
    return html`
      ${toolbar(commands)}
      <div id="reviewHeaderMenu" class="tiles" style=${styleMap({ '--section': menuColours()['--section'] })}>
        ${state.tiles?.map(reviewTile)}
      </div>
      <p class="empty" ?hidden=${state.tiles?.length !== 0}>${translate(emptyText)}</p>`;
  },
);
