import { linkURL } from '@/domain/links/linkPreview';
import type { NoteLink } from '@/domain/records/notes';
import { shownHost } from '@/features/space/links/shownHost';
import { element } from './element';
import { photoIcon } from './icon';
import type { Shown } from './messages';
import { type NoteFigure, pictureOf } from './noteFigures';

export const isFigureElement = (line: Element) => line.tagName === 'FIGURE';

export function withoutDisplay<Node extends object>({ displayUri: _, ...node }: Shown<Node>) {
  return node as Node;
}

/**
 * The address from which the editor's web page loads a picture. The page can't reach pictures on the device or in the
 * cloud: for these, the application sends it a `displayUri`.
 */
function shownPicture(figure: Shown<NoteFigure>): string | undefined {
  const own = pictureOf(figure);
  return figure.displayUri ?? (own && /^(?:https?|data):/i.test(own) ? own : undefined);
}

function drawPicture(src: string): HTMLElement {
  const picture = element('img', { src, alt: '', draggable: 'false' });
  // An icon instead of the sign that a browser shows for a broken picture.
  picture.addEventListener('error', () => picture.replaceWith(photoIcon()));
  return picture;
}

export function drawFigure(figure: Shown<NoteFigure>): HTMLElement {
  const address = shownPicture(figure);
  const isPhoto = figure.type === 'image';
  const picture = element('span', { class: 'picture' }, address ? drawPicture(address) : isPhoto ? '' : '↗');
  const content = isPhoto
    ? [
        element(
          'span',
          { class: 'photo', role: 'button', tabindex: '0', 'aria-label': 'Открыть фото' },
          picture,
        ),
        element(
          'figcaption',
          { contenteditable: 'plaintext-only', role: 'textbox', 'aria-label': 'Подпись к фото' },
          figure.caption,
        ),
      ]
    : [drawCard(figure, picture)];
  const label = isPhoto ? 'Удалить фото' : 'Удалить ссылку';
  const remove = element('button', { class: 'remove', type: 'button', 'aria-label': label }, '×');
  return element('figure', { 'data-id': figure.id, contenteditable: 'false' }, ...content, remove);
}

/** The card of a link. It has no `href`: after a tap, the application opens the link, and the editor's page stays. */
function drawCard({ url, title, description }: NoteLink, picture: HTMLElement): HTMLElement {
  const texts = element(
    'span',
    { class: 'texts' },
    element('small', {}, linkURL(url) ? shownHost(url) : ''),
    element('strong', {}, title),
    description ? element('span', {}, description) : '',
  );
  return element(
    'span',
    { class: 'card', role: 'link', tabindex: '0', 'aria-label': `Открыть: ${title}` },
    picture,
    texts,
  );
}

export function showPicture(figure: HTMLElement, address: string): void {
  figure.querySelector('.picture')?.replaceChildren(drawPicture(address));
}
