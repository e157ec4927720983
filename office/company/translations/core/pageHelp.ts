import { pageHelp } from '../../codes/pageHelp';

/** These texts are long, so their German stands beside them. */
export default pageHelp.map(([, ...texts]) => texts.join('|')).join('\n');
