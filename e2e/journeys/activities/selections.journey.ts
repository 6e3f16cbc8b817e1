import { strict as assert } from 'node:assert';
import { aiConsentPreferences, emptyAiPreferences } from '@/domain/ai/aiConsent';
import { journey } from '@/e2e/harness/journey';
import type { Member } from '@/e2e/harness/pair';
import { press, reads, write } from '@/e2e/harness/people';
import { messages } from '@/e2e/steps/dialogue';

const consent = ({ send, person }: Member, enabled: boolean) =>
  send({ type: 'AI_PREFERENCES', person, preferences: aiConsentPreferences(emptyAiPreferences(), enabled) });

journey(
  'a selection is made, explained and answered, but only while both agree',
  async ({ newPair }) => {
    const { anna, boris } = await newPair();
    await consent(boris, true);
    await boris.say('Обожаю дождь');
    const phone = await anna.openPhone();
    const newSelection = { name: 'Получить новую подборку' };

    await press(phone, 'Создано для вас, бета-версия');
    await press(phone, newSelection.name);
    const { createdAt } = await anna.until(({ aiCards }) => aiCards[0]);

    await press(phone, 'На что опирается подборка (для тестирования)');
    const explanation = phone.getByRole('dialog', { name: 'Разбор подборки' });
    await explanation.getByText('Переписка', { exact: true }).waitFor();
    await explanation.getByText('Борис: Обожаю дождь').waitFor();
    await phone.keyboard.press('Escape');

    await phone.getByRole('button', { name: '· Вопрос' }).first().click();
    await write(phone, 'Твой ответ', 'В субботу, первой электричкой');
    await press(phone, 'Отправить ответ');
    await boris.until(({ scenarioSessions }) =>
      scenarioSessions.some(({ cards }) => cards[0]?.id.startsWith('ai-')),
    );
    await press(phone, 'Открыть диалог');
    await messages(phone, 'Борис ещё не ответил').click({ trial: true });
    await press(phone, 'Вернуться: Активности');
    await press(phone, 'Создано для вас, бета-версия');
    await phone.getByTestId('ai-card-answered').waitFor();

    await consent(boris, false);
    await reads(phone, 'Партнёру нужно включить подборки.');
    await phone.getByRole('button', { ...newSelection, disabled: true }).waitFor();
    await assert.rejects(anna.call('ai_generate', { requestId: crypto.randomUUID() }), /AI_CONSENT_REQUIRED/);

    await consent(anna, false);
    await reads(phone, 'Включите подборки у обоих.');
    await consent(boris, true);
    await press(phone, 'Разрешить и создать');
    await anna.until(({ aiCards }) => aiCards.some((card) => card.createdAt > createdAt));
    await phone.getByTestId('ai-card').first().waitFor();
  },
  { aiSelections: true, aiExplanations: true },
);
