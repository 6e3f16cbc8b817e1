import { readAiWriter } from './aiWriter';

test('a setting that no order could go out with is told at the start, without its value', () => {
  const AI_WRITER = 'https://writer.example/cards';
  expect(readAiWriter({}, Error)).toBeUndefined();
  expect(readAiWriter({ AI_WRITER, AI_WRITER_KEY: 'k' }, Error)).toEqual({
    address: AI_WRITER,
    key: 'k',
    ordersADay: 1000,
  });
  const wrong = [
    { AI_WRITER: 'writer.example/cards' },
    { AI_WRITER: 'localhost:8080' },
    { AI_WRITER, AI_WRITER_KEY: 'ключ' },
    { AI_WRITER, AI_WRITER_LIMIT: 'many' },
  ];
  for (const env of wrong) {
    const [name = '', value = ''] = Object.entries(env).at(-1) ?? [];
    const read = () => readAiWriter(env, Error);
    expect(read).toThrow(new RegExp(`^${name} `));
    expect(read).not.toThrow(value);
  }
});
