import { html } from 'hono/html';
import { standInPage } from '@/server/local/standInPage';

const TITLE = 'Вход через Google';

/** Asks for an address; `refused` is one that was typed and cannot be right. */
export const googleForm = (refused?: string) =>
  standInPage(
    TITLE,
    html`
    <p>Эта страница заменяет Google, пока Kerno работает на твоём компьютере. Подойдёт любой адрес, пароль не нужен.</p>
    <form method="post">
      <label for="email">Электронная почта</label>
      <input id="email" name="email" type="email" value="${refused ?? ''}" placeholder="anna@example.com"
        autocomplete="email" required autofocus>
      ${refused === undefined ? '' : html`<p role="alert">Проверь адрес электронной почты.</p>`}
      <button>Продолжить</button>
    </form>`,
  );

export const googleOff = standInPage(
  TITLE,
  html`
  <p>Здесь он выключен: до этого сервера можно добраться не только с твоего компьютера, а страница поверила бы любому адресу.</p>
  <p>Закрой её и войди по email.</p>`,
);
