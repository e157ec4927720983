import { pageHelp } from '../../codes/pageHelp';

/** The help for single pages. Its texts are long, so they are translated where they are written. */
export default pageHelp.map(([, ...texts]) => texts.join('|')).join('\n');
