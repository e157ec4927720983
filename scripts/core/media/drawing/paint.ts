/*
 * Opens a stored photo in a full-size dialog, lets the user draw on it and saves the result as a
 * JPEG in the same file row. The picture is loaded before the editor is created, and the dialog's
 * buttons decide whether the canvas is saved or dropped. A failed save leaves the dialog open with
 * the drawing intact.
 */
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
import { createPhotoEditor, type PhotoEditor, selectDrawMode, selectedDamageSymbol } from './marker';

const NOT_STORED_TEXT = 'The photo could not be stored. If the device is full, make some room and try again.';

function toolButtons({ colour, width, changeWidth }: PhotoEditor) {
  const drawModeName = selectedDamageSymbol.value?.cdesc ?? 'Draw';
  const changeColour = async () => {
    // After "Cancel" the picker returns undefined, and the pen keeps its colour.
    colour.value = (await pickColour(colour.value)) ?? colour.value;
  };
  return html`<div class="mediaTools">
    <button type="button" class="quiet" aria-label=${translate('Colour')} @click=${changeColour}>
      <i class="penColour" style="background:${colour.value}"></i>
    </button>
    ${button({ text: 'Thinner', icon: 'minus', iconOnly: true, allowsDoubleTap: true, run: () => changeWidth(false) })}
    <output aria-label=${translate('Pen width')}>${width.value}</output>
    ${button({ text: 'Wider', icon: 'plus', iconOnly: true, allowsDoubleTap: true, run: () => changeWidth(true) })}
    ${button({ text: drawModeName, run: selectDrawMode }, 'drawMode')}
  </div>`;
}

async function saveDrawing(row: FileDetails, { canvas }: PhotoEditor): Promise<boolean> {
  try {
    // Only the part after the comma of the data URL is stored. The type that stood before it goes
    // into `fiencoding`.
    const base64 = toJpeg(canvas).split(',')[1];
    await spinner.showDuring(() => changeFile(row, { fiencoding: 'image/jpeg', fidata: base64 }));
    return true;
  } catch {
    await message.alert(NOT_STORED_TEXT, { title: 'Error' });
    // With false, the "Save" button doesn't close the dialog, so the user can make room and try
    // again.
    return false;
  }
}

async function loadPicture(src: string): Promise<HTMLImageElement | undefined> {
  const photo = Object.assign(new Image(), { src });
  // `decode` rejects if the picture is broken or has no source. Undefined lets `paint` handle this
  // like a missing row, with one message. Once it resolves, the natural size is known, which the
  // editor needs.
  return photo.decode().then(
    () => photo,
    () => undefined,
  );
}

/** Returns whether the user has saved the drawing. */
export async function paint(tableID: number | string): Promise<boolean> {
  const [row] = await file.getByTid(tableID);
  const photo = row && (await loadPicture(file.getUrl(row) || ''));
  if (!photo) {
    await message.alert('This picture cannot be read.', { title: 'Image' });
    return false;
  }
  // Created once, outside the function that describes the dialog. Otherwise, each new call of that
  // function would start with an empty drawing.
  const editor = createPhotoEditor(photo);
  const isSaved = await modals.show<boolean>((close) => ({
    id: 'imageEditor',
    title: 'Image',
    layout: 'full',
    content: html`<div class="mediaWindow"><div class="mediaStage">${editor.canvas}</div>${toolButtons(editor)}</div>`,
    // Ignore the phone's "back" gesture, because the user may just draw a line that begins at the edge of the screen.
    onBack() {},
    buttons: [
      { text: 'Cancel', run: () => close(false) },
      { text: 'Save', run: async () => (await saveDrawing(row, editor)) && close(true) },
    ],
  }));
  return !!isSaved;
}
