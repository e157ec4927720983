import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { code } from '#records/codes/code';

/** The user of the next form types this of a charge or a cost; a tax code he picks. */
export const fillInNextChargeForm = ({ gstcode = '', ...typed }: Record<string, string>) =>
  fillInNextForm(typed, async (form) => {
    const entry = form.entries.find(({ column }) => column === 'gstcode')!;
    const [row] = await code.getByCode('Tax', gstcode);
    if (row) await form.choose(entry, entry.field.lookup?.func?.({ row } as never, form, 'gstcode') as string);
  });
