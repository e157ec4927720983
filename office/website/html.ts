/** This text is already HTML. All other texts are escaped by `html`. */
export class Markup {
  readonly text: string;
  constructor(text: string) {
    this.text = text;
  }
}

const escapes: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };

function toHtml(value: unknown): string {
  if (value instanceof Markup) return value.text;
  if (Array.isArray(value)) return value.map(toHtml).join('');
  return String(value ?? '').replace(/[&<>"]/g, (char) => escapes[char]!);
}

export const html = (strings: TemplateStringsArray, ...values: unknown[]): Markup =>
  new Markup(String.raw({ raw: strings }, ...values.map(toHtml)));
