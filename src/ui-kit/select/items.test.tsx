/*
 * Checks the helpers that turn option elements into items, filter the items by a query and mark
 * the match in a title. The cases cover nested children, blank queries, letter case and the
 * different forms of the apostrophe.
 */
import { expect, test } from 'vitest';
import { collectOptionElements, filterItemsByQuery, highlightMatch } from './items.tsx';
import { Option } from './Option.ts';

test('options are collected through lists, fragments and empty children', () => {
  const count = 2;
  // The first option has two children, the text and the number 2, so its title has to be joined
  // from an array.
  const items = collectOptionElements([
    <Option key="a" value="a">
      Касса {count}
    </Option>,
    null,
    false,
    'text',
    <>
      <Option value="b" disabled>
        <b>Жирный</b>
      </Option>
      {[
        <Option key="c" value="c">
          {30}
        </Option>,
      ]}
    </>,
  ]);
  // The bold title is an element and not text, so it comes out empty, while null, false and the
  // bare string give no item at all.
  expect(items).toEqual([
    { title: 'Касса 2', value: 'a', disabled: undefined },
    { title: '', value: 'b', disabled: true },
    { title: '30', value: 'c', disabled: undefined },
  ]);
});

test.each([
  ['  лит ', ['Литр', 'Поллитра']],
  ['ё', []],
  ['   ', ['Литр', 'Поллитра', 'Штука', 'Oʻlchov']],
  ["o'l", ['Oʻlchov']],
])('the query "%s" keeps %j', (query, titles) => {
  const items = ['Литр', 'Поллитра', 'Штука', 'Oʻlchov'].map((title) => ({ title, value: title }));
  expect(filterItemsByQuery(items, query).map((item) => item.title)).toEqual(titles);
});

test.each([
  ['Лилия лил', ' ЛИЛ ', ['', 'Лил', 'ия лил']],
  ['Штука', 'ук', ['Шт', 'ук', 'а']],
  ['Oʻzbek', "o'z", ['', 'Oʻz', 'bek']],
  ['Штука', ' ', undefined],
  ['Штука', 'x', undefined],
])('in "%s" the query "%s" marks %j', (title, query, parts) => {
  const shown = highlightMatch(title, query);
  if (!parts) return expect(shown).toBe(title);
  // The fragment holds three children in a fixed order: the text before, the marked span and the
  // text after. The first is an empty string when the match opens the title.
  const [before, match, after] = (shown as React.ReactElement<{ children: [string, React.ReactElement, string] }>).props
    .children;
  expect([before, (match.props as { children: string }).children, after]).toEqual(parts);
});
