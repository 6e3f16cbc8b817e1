/*
 * Shows notices in two ways: pushed into the queue from the context, and drawn in place as plain
 * AppNotice elements. The queued ones start from a press, also from inside an open sheet. The
 * in-place ones bypass the queue, so the duration taken from the address does not touch them.
 */
import { useContext, useState } from 'react';
import { Exhibit, Showcase } from '@/e2e/gallery/Showcase';
import { Button } from '@/ui/kit/Button';
import { CircleButton } from '@/ui/kit/CircleButton';
import { AppNotice } from '@/ui/noticeHost/AppNotice';
import { NoticeContext } from '@/ui/notices/noticeContext';
import type { NoticeOptions } from '@/ui/notices/noticeQueue';
import { Sheet } from '@/ui/sheet/Sheet';

const long = 'Не удалось сохранить: проверь связь и попробуй ещё раз чуть позже, мы всё запомнили';
const nothing = () => {};

/** With `?lasting` in the address, a notice stays until somebody drags it away. */
const duration = new URLSearchParams(globalThis.location?.search).has('lasting') ? 3_600_000 : undefined;

export default function Notices() {
  // May be absent; then the optional chaining in show turns every push into nothing.
  const notices = useContext(NoticeContext);
  const [sheet, setSheet] = useState(false);
  // Returns a handler and pushes only when that is called, so show(...) can be used directly as
  // onPress during rendering. Duration comes after the spread and therefore wins over one given in
  // options, even when it is undefined.
  const show = (text: string, options?: NoticeOptions) => () =>
    notices?.queue.push(text, { ...options, duration });
  // Pressing the action pushes a second notice, which has no action itself.
  const action = { label: 'Перейти в диалог', onPress: show('Вот и диалог') };
  return (
    <Showcase>
      <Exhibit name="в очередь" row>
        <CircleButton icon="info" label="Сообщить" onPress={show('Партнёр сейчас рисует')} />
        <CircleButton icon="check" label="Похвалить" onPress={show('Ссылка скопирована')} />
        <CircleButton icon="alert-circle" label="Пожаловаться" onPress={show(long)} />
        <CircleButton icon="send" label="Предложить" onPress={show('Отправлено', { action })} />
        <CircleButton icon="more-horizontal" label="Над листом" onPress={() => setSheet(true)} />
      </Exhibit>
      <Sheet visible={sheet} title="Поделиться" onClose={() => setSheet(false)}>
        <Button title="Отправить" icon="send" onPress={show(long)} />
      </Sheet>
      <Exhibit name="info">
        <AppNotice text="Партнёр сейчас рисует" />
      </Exhibit>
      <Exhibit name="success">
        <AppNotice kind="success" text="Ссылка скопирована" onDismiss={nothing} />
      </Exhibit>
      <Exhibit name="error">
        <AppNotice kind="error" text={long} />
      </Exhibit>
      <Exhibit name="action">
        <AppNotice text="Отправлено" action={action} />
        <AppNotice text="Желание теперь видят двое" action={action} />
      </Exhibit>
    </Showcase>
  );
}
