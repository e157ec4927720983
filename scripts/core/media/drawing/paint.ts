import '#styles/shared/media.css';
import { html } from 'lit';
import { button } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { spinner } from '#core/view/dialogs/spinner';
import { changeFile } from '#records/files/changeFile';
import { type FileDetails, file } from '#records/files/file';
import { translate } from '#session/language/translation';
import { toJpeg } from '../photos/pictures';
import { pickColour } from './colours';
import { createPhotoMarker, type PhotoMarker, selectDrawMode, selectedDamageSymbol } from './marker';

const NOT_STORED = 'The photo could not be stored. If the device is full, make some room and try again.';

/** Shows the tools below the photo: the colour and the width of the pen, and the symbol that a touch draws. */
function toolButtons({ colour, width, changeWidth }: PhotoMarker) {
  const changeColour = async () => {
    colour.value = (await pickColour(colour.value)) ?? colour.value;
  };
  return html`<div class="mediaTools">
    <button type="button" class="quiet" aria-label=${translate('Colour')} @click=${changeColour}>
      <i class="penColour" style="background:${colour.value}"></i>
    </button>
    ${button({ text: 'Thinner', icon: 'minus', iconOnly: true, allowsDoubleTap: true, run: () => changeWidth(false) })}
    <output aria-label=${translate('Pen width')}>${width.value}</output>
    ${button({ text: 'Wider', icon: 'plus', iconOnly: true, allowsDoubleTap: true, run: () => changeWidth(true) })}
    ${button({ text: selectedDamageSymbol.value?.cdesc ?? 'Draw', run: selectDrawMode }, 'drawMode')}
  </div>`;
}

/** Replaces the stored photo by the one with the drawing. Returns false after an error that the user was told about. */
async function save(row: FileDetails, { canvas }: PhotoMarker): Promise<boolean> {
  try {
    const fidata = toJpeg(canvas).split(',')[1];
    await spinner.showDuring(() => changeFile(row, { fiencoding: 'image/jpeg', fidata }));
    return true;
  } catch {
    await message.alert(NOT_STORED, { title: 'Error' });
    return false;
  }
}

/** Returns the picture when it is ready to be drawn, or undefined if the browser can't read it. */
async function loadPicture(src: string): Promise<HTMLImageElement | undefined> {
  const photo = Object.assign(new Image(), { src });
  return photo.decode().then(
    () => photo,
    () => undefined,
  );
}

/**
 * Lets the user draw on a stored photo, and mark damage with symbols such as "S" for a scratch. Returns whether they
 * have saved the drawing.
 */
export async function paint(tableID: number | string): Promise<boolean> {
  const [row] = await file.getByTid(tableID);
  const photo = row && (await loadPicture(file.getUrl(row) || ''));
  if (!photo) return !(await message.alert('This picture cannot be read.', { title: 'Image' }));
  const marker = createPhotoMarker(photo);
  const isSaved = await modals.show<boolean>((close) => ({
    id: 'imageEditor',
    title: 'Image',
    layout: 'full',
    content: html`<div class="mediaWindow"><div class="mediaStage">${marker.canvas}</div>${toolButtons(marker)}</div>`,
    // The back button does nothing here, because a stroke from the edge of the screen is the phone's gesture for it.
    onBack() {},
    buttons: [
      { text: 'Cancel', run: () => close(false) },
      { text: 'Save', run: async () => (await save(row, marker)) && close(true) },
    ],
  }));
  return !!isSaved;
}
