import type { Cells } from './cellKinds';

/** The figure without what only people need: signs of currencies, and blanks or apostrophes between its digits. */
function bareFigure(text: string): string {
  const digits = text.replace(/^(-?)\p{Sc}\s*|\s*\p{Sc}$/gu, '$1').replace(/(?<=\d)[\s'’](?=\d{3}(?!\d))/g, '');
  return /^-?[\d.,]+$/.test(digits) ? digits : text;
}

const GROUPS = /^-?[1-9]\d{0,2}(,\d{3})+(\.\d+)?$/;
const DECIMAL_COMMA = /^-?(\d*|[1-9]\d{0,2}(\.\d{3})+),\d+$/;

/**
 * The figures of one reply, with a decimal point. "1,440.00" and "1.440,00" are clear, "1,440" is so by what the others
 * say: an office writes all in one way. Where none says anything, it is money, for that has no thousandths, or stays.
 */
export class Figures {
  #unclear: { row: Cells; column: string; text: string; isMoney: boolean }[] = [];
  /** Whether money, or other figures, have a decimal comma. */
  #commas = new Set<boolean>();
  #hasGroups = false;

  read(row: Cells, column: string, cell: string, isMoney: boolean): string {
    if (/^-?[\d.]*$/.test(cell)) return cell;
    const text = bareFigure(cell);
    const [isGrouped, isDecimal] = [GROUPS.test(text), DECIMAL_COMMA.test(text)];
    if (isGrouped && isDecimal) this.#unclear.push({ row, column, text, isMoney });
    else if (isGrouped) this.#hasGroups = true;
    else if (isDecimal) this.#commas.add(isMoney);
    if (isGrouped === isDecimal) return text.includes(',') ? cell : text;
    return isGrouped ? text.replaceAll(',', '') : text.replaceAll('.', '').replace(',', '.');
  }

  /** To be called when all rows are read. What people measure they also type: it says nothing about money. */
  settle(): void {
    for (const { row, column, text, isMoney } of this.#unclear) {
      const hasComma = this.#commas.has(true) || (!isMoney && this.#commas.has(false));
      if (hasComma && this.#hasGroups) continue;
      if (hasComma) row[column] = text.replace(',', '.');
      else if (this.#hasGroups || isMoney) row[column] = text.replace(',', '');
    }
  }
}
