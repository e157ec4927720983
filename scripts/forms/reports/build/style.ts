import { getSetting } from '#session/codes';
import { isObjectConditionReport, type ReportSettings } from './settings';

/**
 * Whether a CSS rule could still load a file from the internet. Browsers don't parse a value that contains a variable,
 * so an address may be hidden there, for example as `\75rl(…)` or `image-set(…)`.
 */
const canHideAddress = (rule: string): boolean =>
  /--|var\(|env\(/.test(rule) && /\\|(image|image-set|cross-fade|src)\(/i.test(rule);

/**
 * Returns the office's style sheet without anything that loads files from the internet. The browser parses it and
 * writes it out again. This closes all braces, so that no rule can apply outside of the report.
 */
function sanitizeCss(text: string): string {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(text);
  return [...sheet.cssRules]
    .filter((rule) => rule instanceof CSSStyleRule || rule instanceof CSSConditionRule)
    .map(({ cssText }) => cssText.replace(/url\((?!["']?data:)("[^"]*"|[^)]*)\)/gi, 'none'))
    .filter((rule) => !canHideAddress(rule))
    .join('\n');
}

/**
 * Returns the style sheet that the office has written for its reports. If there is none, `addOn` is the CSS class of
 * the app's own style.
 */
export function reportStyle(settings: ReportSettings): { css: string; defaultClassName: string } {
  const isObject = isObjectConditionReport(settings);
  const officeCss = getSetting(isObject ? 'ObjectReportCss' : 'ReportCss').record.ccomments;
  if (officeCss) return { css: sanitizeCss(officeCss), defaultClassName: '' };
  return { css: '', defaultClassName: isObject ? 'object-add-on' : 'report-add-on' };
}

/** Returns the CSS that only the PDF needs, as the parameters of the report say. */
export const printCss = ({ printalltextblack = '', showlastusedinfo = '' }: ReportSettings): string =>
  (/^y/i.test(printalltextblack) ? '#divReportPrint, #divReportPrint * { color: black !important; }' : '') +
  (showlastusedinfo.toLowerCase() === 'no' ? '.showLastUsedInfo { display: none !important; }' : '');
