import { readBody } from '@/server/functions/requestBody';
import type { Services } from '@/server/functions/services';
import { confirmChallenge } from '@/server/functions/telegram';
import { requireSecret } from './secretHeader';
import type { Bot } from './settings';

type Message = { message_id: number; chat: { id: number; type: string }; text?: string };
type Press = { id: string; from: { id: number }; data?: string; message?: Message };
/** What Telegram sends to a bot, as far as ours reads it. */
type Update = { message?: Message; callback_query?: Press };

/** A call of Telegram's Bot API. */
export type Saying = [method: string, parameters: object];

const texts = {
  question:
    'Это ты сейчас входишь в Kerno или подключаешь там Telegram?\n\n' +
    'Если ссылку тебе кто-то прислал, не нажимай кнопку: этот человек попадёт в твой аккаунт.',
  yes: 'Да, это я',
  done: 'Готово. Возвращайся в Kerno: там уже всё знают.',
  late: 'Эта ссылка уже не действует. Начни ещё раз в Kerno.',
  greeting: 'Привет! Я помогаю войти в Kerno. Выбери в приложении вход через Telegram.',
  open: 'Открыть Kerno',
};

const WAIT = 10_000;

/** Takes in what Telegram sends to the webhook, and answers what the bot has to say to it. */
export async function hearUpdate(request: Request, services: Services, bot: Bot): Promise<Saying[]> {
  requireSecret(request, services, {
    header: 'X-Telegram-Bot-Api-Secret-Token',
    secret: bot.webhookSecret,
    hint: 'the setting TELEGRAM_WEBHOOK_SECRET is not the secret_token that Telegram was given with setWebhook.',
  });
  const { message, callback_query: press }: Update = await readBody(request, 1024 * 1024);
  if (press) return confirm(services, press);
  return message?.chat.type === 'private' ? [replyTo(message, bot)] : [];
}

/**
 * Answers a message to the bot. If the person has opened a sign-in link, the bot first asks whether they want to sign
 * in: a stranger may have sent them the link, to get into this person's account.
 */
function replyTo({ chat, text = '' }: Message, { webAddress }: Bot): Saying {
  const say = (words: string, button?: object): Saying => [
    'sendMessage',
    { chat_id: chat.id, text: words, reply_markup: button && { inline_keyboard: [[button]] } },
  ];
  const [, startCode] = /^\/start a_([\da-f]{32})$/.exec(text) ?? [];
  if (startCode) return say(texts.question, { text: texts.yes, callback_data: startCode });
  if (!webAddress) return say(texts.greeting);
  // Telegram adds to this address who has pressed the button, and signs that.
  const url = new URL('?telegram_login=1', webAddress).href;
  return say(texts.greeting, { text: texts.open, login_url: { url } });
}

async function confirm(services: Services, { id, from, data = '', message }: Press): Promise<Saying[]> {
  const expected = /^[\da-f]{32}$/.test(data) && (await confirmChallenge(services, data, String(from.id)));
  const text = expected ? texts.done : texts.late;
  const sayings: Saying[] = [['answerCallbackQuery', { callback_query_id: id }]];
  if (message)
    sayings.push(['editMessageText', { chat_id: message.chat.id, message_id: message.message_id, text }]);
  return sayings;
}

export async function say({ api, token }: Bot, [method, parameters]: Saying): Promise<void> {
  const response = await fetch(`${api}/bot${token}/${method}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(parameters),
    signal: AbortSignal.timeout(WAIT),
  }).catch(() => {
    // The error itself names the address, and the bot's token is part of that.
    throw new Error(`Telegram was not reached for ${method}`);
  });
  await response.body?.cancel();
  if (!response.ok) throw new Error(`Telegram answered ${response.status} to ${method}`);
}
