import '#styles/kit/editor.css';
import { html } from 'lit';
import { translate } from '#session/language/translation';

/** Stands above entries that the app has kept when the system ended it. */
export const resumedNote = () =>
  html`<p class="editorResumed" role="status">${translate('Your unsaved texts are here again. Please enter figures and choices anew.')}</p>`;
