import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { code } from '#records/codes/code';

/** The texts are typed into the fields of these columns. Only the tax code (`gstcode`) is selected from its list. */
export const fillInNextChargeForm = ({ gstcode = '', ...typedTexts }: Record<string, string>) =>
  fillInNextForm(typedTexts, async (form) => {
    const taxEntry = form.entries.find(({ column }) => column === 'gstcode')!;
    const [taxCode] = await code.getByCode('Tax', gstcode);
    if (!taxCode) return;
    const selectedText = taxEntry.field.lookup?.func?.({ row: taxCode } as never, form, 'gstcode');
    await form.choose(taxEntry, selectedText as string);
  });
