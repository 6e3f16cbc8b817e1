import { fireEvent, render, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { NoticeContext } from '@/ui/notices/noticeContext';
import { createNoticeQueue } from '@/ui/notices/noticeQueue';
import { GlassInput } from './GlassInput';

function Field() {
  const [text, setText] = useState('Привет');
  return <GlassInput aria-label="Поле" maxLength={10} value={text} onChangeText={setText} />;
}

test('whoever pastes more than fits is told, and whoever types is left alone', () => {
  const queue = createNoticeQueue();
  render(
    <NoticeContext value={{ queue, register: () => () => {}, host: null }}>
      <Field />
    </NoticeContext>,
  );
  const write = (text: string) => fireEvent.changeText(screen.getByLabelText('Поле'), text);
  for (const text of ['Привет, К', 'Привет, Ка']) write(text);
  expect(queue.snapshot()).toBeNull();
  write('Привет');
  write('Привет, Ка');
  expect(queue.snapshot()).toMatchObject({ text: 'Текст не поместился целиком: здесь до 10 символов.' });
});
