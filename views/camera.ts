import '#styles/ground/tools.css';
import { html, nothing } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { cameraForm as form, state } from '#forms/tools/small/cameraForm';
import { translate } from '#session/language/translation';
import * as picList from '#templates/tools/picList';

export default page(
  form,
  { title: 'Camera', forceTitle: true },
  () => html`
    ${toolbar([{ text: 'Take Photo', icon: 'camera', primary: true, run: form.takePhoto }])}
    ${state.picture ? html`<img id="picCanvas" src=${state.picture} alt=${translate('Photo')}>` : nothing}
    ${list('picList', { rows: form.picList, template: picList, empty: 'There are no photos on this device.' })}`,
);
