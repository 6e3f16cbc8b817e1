/*
 * Drives the notes and shelves of the shared space through a browser page. The editor is in an
 * iframe, so `goToLine`, `tool` and `beginNote` reach into it through `editor`, while `press` acts
 * on the page around it.
 */
import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import { eventually } from '@/e2e/harness/eventually';
import { press } from '@/e2e/harness/people';

export async function openShelf(phone: Page, name: 'Моменты' | 'Заметки' | 'Желания') {
  await phone.getByRole('tab', { name: 'Наше' }).click();
  await phone.getByRole('tab', { name }).click();
}

/** Presses a line of the open note until the caret is in the note: right after it opens, a press has no effect. */
export const goToLine = (phone: Page, text: string) =>
  eventually(async () => {
    // Focus within an iframe makes the iframe itself the active element of the outer document, so
    // the tag name tells whether the press has worked.
    await editor(phone).getByText(text).click();
    assert.equal(await phone.evaluate('document.activeElement.tagName'), 'IFRAME');
  });

export const editorFrame = (phone: Page) => phone.locator('iframe[title="Редактор заметки"]');
export const editor = (phone: Page) => editorFrame(phone).contentFrame();
export const tool = (phone: Page, name: string) => editor(phone).getByRole('button', { name }).click();

export async function beginNote(phone: Page, text: string) {
  await press(phone, 'Добавить заметку');
  // Matches the heading only while it has `data-empty`, so the note must still lack a title.
  await editor(phone).locator('h1[data-empty]').click();
  await phone.keyboard.type(text);
}

/**
 * Waits for the iframe to leave the page, so that the next step can't meet an editor that is still
 * closing.
 */
export async function closeEditor(phone: Page) {
  await press(phone, 'Закрыть');
  await editorFrame(phone).waitFor({ state: 'detached' });
}
