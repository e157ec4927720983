import { expect, test } from 'vitest';
import { json } from './json';

test('an XML element becomes an object with its children, lists of equal children, its text and its attributes', () => {
  const xml = `<R No="007" On="TRUE" none=" ">
    <Job><Id>1</Id></Job><Job/>
    <one>a<!-- not text --> &amp; <![CDATA[<b>]]></one>
    <constructor>x</constructor><__proto__>y</__proto__>
  </R>`;
  const { R } = json.xmlToJson(xml) as { R: object };
  expect(Object.entries(R)).toEqual([
    ['Job', [{ Id: { '#text': '1' } }, {}]],
    ['one', { '#text': 'a & <b>' }],
    ['constructor', { '#text': 'x' }],
    ['__proto__', { '#text': 'y' }],
    ['@no', 7],
    ['@on', true],
    ['@none', null],
  ]);
});

test.each([
  ['007', '7'],
  ['1.50', '1.5'],
  ['-0', '0'],
  ['1e3', '1000'],
  [' 12 ', '12'],
  ['0x1A', '0'],
  ['1e21', '1e+21'],
  ['2.0.0.0', '2.0.0.0'],
  ['1,5', '1,5'],
  ['TRUE', 'true'],
  [' Yes  it is ', 'Yes  it is'],
  ['  ', undefined],
])('the text "%s" of an element is read as %s', (text, expected) => {
  expect(json.xmlToJson(`<a>${text}</a>`)).toEqual({ a: expected === undefined ? {} : { '#text': expected } });
});

test.each(['', 'no xml', '<a><b></a>', '<a/><b/>', '<a>&nbsp;</a>'])(
  '%s is refused, because it isn’t valid XML',
  (text) => {
    expect(() => json.xmlToJson(text)).toThrow();
  },
);

test('in the data map, tables are found by their IDs, and the last one with an ID counts', () => {
  const xml = '<M><Table><Id>A</Id><x>1</x></Table><Table><Id>A</Id><y>2</y></Table><Table><z/></Table></M>';
  const tables = { A: { Id: { '#text': 'A' }, y: { '#text': '2' } } };
  expect(json.xmlToJson(xml.replace('<Table><z/></Table>', ''), true)).toEqual({ M: { Table: tables } });
  expect(json.xmlToJson(xml)).toMatchObject({ M: { Table: [{}, {}, { z: {} }] } });
});

test.each([
  ['50% of A & B <c>', '50&#37; of A &amp; B &lt;c&gt;'],
  ['&amp; &lt; &gt; &#37;', '&amp; &lt; &gt; &#37;'],
  ['&amp;lt;', '&lt;'],
  ['tab\there "and" \'there\'\n', 'tab\there "and" \'there\'\n'],
  ['scan\u001d01\u0000\ufffe \ud800🔑', 'scan01 🔑'],
])('the text %j is written to XML as %j', (text, expected) => {
  expect(json.jsonToXmlRAW({ a: text })).toBe(`<a>${expected}</a>`);
});

test('a list is written as several elements, and lines of the inventory get the office’s name for them', () => {
  const record = { Jobs: [{ Type: 'x', Objects: [{ id: 1 }, { id: 2 }] }, {}], none: [], no: null, flag: false };
  expect(json.jsonToXmlRAW(record)).toBe(
    '<Jobs><Type>x</Type><Objects><id>1</id></Objects><Objects><id>2</id></Objects></Jobs><Jobs></Jobs><no></no><flag>false</flag>',
  );
  expect(json.jsonToXmlRAW({ Inventory: [{ a: 1 }, {}] }, 'Records')).toBe(
    '<Records><Reminvent><a>1</a></Reminvent><Reminvent></Reminvent></Records>',
  );
});

test('a reply with control characters can be parsed, and gets real line breaks in place of "\\n"', () => {
  const reply = JSON.parse(json.prepare('{"a":"one\n\u001d two\\\\nthree","b":[{"c":"\\\\n"},"\\\\n"],"d":null}'));
  json.clean(reply);
  expect(reply).toEqual({ a: 'one two\nthree', b: [{ c: '\n' }, '\\n'], d: null });
});
