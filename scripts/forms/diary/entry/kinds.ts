import { type Kinded, kindOf } from '#records/diary/visitKind';

const looks = [
  { words: /Survey|Inspection/, icon: 'diary', colour: '#b2c87e' },
  { words: /Crate|Crating/, icon: 'crop', colour: '#caa5d3' },
  { words: /Uplift|Load/, icon: 'truck', colour: '#b2c87e' },
  { words: /Carton|Pack|Unpack/, icon: 'packing', colour: '#caa5d3' },
  { words: /Travel/, icon: 'highway', colour: '#f1ce8b' },
  { words: /Cont/, icon: 'drafts', colour: '#b2c87e' },
  { words: /Delivery/, icon: 'truck', colour: '#84c1ff' },
];

export const lookOf = (entry: Kinded): { icon: string; colour: string } =>
  looks.find(({ words }) => words.test(kindOf(entry))) ?? { icon: 'diary', colour: '#7cb8db' };
