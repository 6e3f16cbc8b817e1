import { html } from 'hono/html';

/** Asks for an address; `refused` is one that was typed and cannot be right. */
export const googleForm = (refused?: string) =>
  page(html`
    <p>Эта страница заменяет Google, пока Kerno работает на твоём компьютере. Подойдёт любой адрес, пароль не нужен.</p>
    <form method="post">
      <label for="email">Электронная почта</label>
      <input id="email" name="email" type="email" value="${refused ?? ''}" placeholder="anna@example.com"
        autocomplete="email" required autofocus>
      ${refused === undefined ? '' : html`<p role="alert">Проверь адрес электронной почты.</p>`}
      <button>Продолжить</button>
    </form>`);

export const googleOff = page(html`
  <p>Здесь он выключен: этот сервер открыт для всей сети, а страница поверила бы любому адресу.</p>
  <p>Закрой её и войди по email.</p>`);

function page(content: ReturnType<typeof html>) {
  return html`<!doctype html>
<html lang="ru">
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width">
  <meta name="color-scheme" content="dark">
  <title>Вход через Google</title>
  <style>
    body {
      box-sizing: border-box; min-height: 100vh; margin: 0; padding: 24px; display: grid; place-items: center;
      background: #171516 radial-gradient(circle at 50% 20%, #3a1420, transparent 60%) no-repeat;
      color: #f0e8de; font: 16px/1.5 system-ui, sans-serif;
    }
    main { box-sizing: border-box; width: 100%; max-width: 400px; }
    h1 { margin: 0 0 12px; font: 500 30px/1.2 Georgia, serif; }
    p { margin: 0 0 24px; color: #b9a6a6; }
    label { display: block; margin-bottom: 8px; font-size: 14px; }
    input, button { box-sizing: border-box; width: 100%; height: 52px; border-radius: 26px; font: inherit; }
    input { padding: 0 20px; border: 1px solid #493239; background: #211b1e; color: inherit; }
    [role=alert] { margin: 10px 20px 0; color: #ff7a70; font-size: 14px; }
    button { margin-top: 20px; border: 0; background: #d1322e; color: #fff8f2; font-weight: 600; cursor: pointer; }
    :focus-visible { outline: 2px solid #e6bc87; outline-offset: 2px; }
  </style>
  <main>
    <h1>Вход через Google</h1>
    ${content}
  </main>
</html>`;
}
