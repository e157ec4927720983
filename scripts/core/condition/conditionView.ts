import '#styles/shared/condition.css';
import { html, nothing, type TemplateResult } from 'lit';
import { button, type Command } from '#core/view/controls/commands';
import { textInput } from '#core/view/controls/inputs';
import { labelledValues } from '#core/view/controls/labelledValues';
import { getBufferList } from '#session/codes';
import { translate } from '#session/language/translation';
import type { ReferenceRow } from '#session/rows';
import { addPhrase, type ConditionDraft, toggleCode } from './draft';
import { selectPacker } from './packers';

const MAX_LABEL_LENGTH = 25;

/** Returns the text of a code in the user's language, such as "Scratched". */
const phraseOf = ({ cdesc, ccode }: ReferenceRow): string => (cdesc ? translate(cdesc) : ccode);

/**
 * Returns a group of buttons with a heading: one for each entry of a pick list, such as the pack methods. `id` is the
 * HTML id of the group, and `createCommand` returns what a button does. An empty list shows nothing.
 */
function pickListButtons(
  id: string,
  heading: string,
  pickListName: string,
  createCommand: (code: ReferenceRow) => Omit<Command, 'text'>,
) {
  const entries = getBufferList(pickListName);
  if (!entries.length) return nothing;
  const entryButton = (code: ReferenceRow) =>
    button({ text: phraseOf(code).slice(0, MAX_LABEL_LENGTH), allowsDoubleTap: true, ...createCommand(code) });
  return html`
    <h3>${translate(heading)}</h3>
    <div class="conditionChoices" id=${id}>${entries.map(entryButton)}</div>`;
}

/** What the user can enter or see besides the text of the condition. */
export interface ConditionOptions {
  canSetPackMethods: boolean;
  canSetPacker: boolean;
  /** The condition before the move. It is shown while the user enters the one after the move. */
  originCondition?: string;
}

/**
 * Returns the content of the dialog for the condition of an item. At the top is the text. Buttons below it add phrases
 * such as "Scratched" to the text, and select the pack methods and the packer. `storeDraft` is called while the user is
 * typing. `pickListButtons` gets an HTML id, the heading, the name of the pick list, and what its buttons do.
 */
export function conditionView(
  draft: ConditionDraft,
  options: Partial<ConditionOptions> = {},
  storeDraft?: (text: string) => void,
): TemplateResult {
  const setText = (text: string) => {
    draft.text = text;
  };
  const phraseCommand = (code: ReferenceRow) => ({ run: () => setText(addPhrase(draft.text, phraseOf(code))) });
  const methodCommand = ({ ccode: packMethod }: ReferenceRow) => ({
    icon: draft.packMethods.includes(packMethod) ? 'ticked' : 'unticked',
    pressed: draft.packMethods.includes(packMethod),
    run() {
      draft.packMethods = toggleCode(draft.packMethods, packMethod);
    },
  });
  async function setPacker(): Promise<void> {
    draft.packer = (await selectPacker()) ?? draft.packer;
  }
  const packerButton = () => html`
    <h3>${translate('Packer')}</h3>
    ${button({ text: draft.packer || 'Please Select Packer . . .', icon: 'client', run: setPacker }, 'wide')}`;
  return html`
    ${options.originCondition ? labelledValues([['Condition Orig', options.originCondition]]) : nothing}
    <div class="conditionText">
      ${textInput({ id: 'txtInventoryCondition', label: 'Condition', lines: 2, value: draft.text, onChange: setText, saveDraft: storeDraft })}
      ${button({ text: 'Clear', icon: 'close', iconOnly: true, run: () => setText('') })}
    </div>
    <div class="conditionColumns">
      <div>
        ${pickListButtons('invConditionList', 'Condition', 'Inv Condition', phraseCommand)}
        ${options.canSetPackMethods ? pickListButtons('invPackMethodList', 'Pack Method', 'Pack Method', methodCommand) : nothing}
        ${options.canSetPacker ? packerButton() : nothing}
      </div>
      <div>${pickListButtons('invLocationList', 'Location', 'Inv Location', phraseCommand)}</div>
    </div>`;
}
