import { TEXT_FIELDS } from './focusedField.web';

export function watchArrowKeys(press: (step: -1 | 1) => void): () => void {
  const listener = ({ key }: KeyboardEvent) => {
    if (document.activeElement?.matches(TEXT_FIELDS)) return;
    if (key === 'ArrowLeft') press(-1);
    if (key === 'ArrowRight') press(1);
  };
  addEventListener('keydown', listener);
  return () => removeEventListener('keydown', listener);
}
