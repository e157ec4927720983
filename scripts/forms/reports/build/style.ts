import { getSetting } from '#session/codes';
import { isObjectConditionReport, type ReportSettings } from './settings';

/** What waits for a variable stays as the office wrote it, and could name an address in disguise. */
const mayFetch = (rule: string): boolean =>
  /--|var\(|env\(/.test(rule) && /\\|(image|image-set|cross-fade|src)\(/i.test(rule);

/** Read and written out again, a style text has no stray brace to break out by, and nothing to fetch. */
function cleaned(text: string): string {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(text);
  return [...sheet.cssRules]
    .filter((rule) => rule instanceof CSSStyleRule || rule instanceof CSSConditionRule)
    .map(({ cssText }) => cssText.replace(/url\((?!["']?data:)("[^"]*"|[^)]*)\)/gi, 'none'))
    .filter((rule) => !mayFetch(rule))
    .join('\n');
}

/** The office's style text. Where it has none, one of our own two sheets is named by its class. */
export function reportStyle(settings: ReportSettings): { css: string; addOn: string } {
  const isObject = isObjectConditionReport(settings);
  const text = getSetting(isObject ? 'ObjectReportCss' : 'ReportCss').record.ccomments;
  return text ? { css: cleaned(text), addOn: '' } : { css: '', addOn: isObject ? 'object-add-on' : 'report-add-on' };
}

export const printCss = ({ printalltextblack = '', showlastusedinfo = '' }: ReportSettings): string =>
  (/^y/i.test(printalltextblack) ? '#divReportPrint, #divReportPrint * { color: black !important; }' : '') +
  (showlastusedinfo.toLowerCase() === 'no' ? '.showLastUsedInfo { display: none !important; }' : '');
