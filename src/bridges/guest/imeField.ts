import { VNC_ELEMENT_IDS } from '../../contracts/bridges/vncClient.ts';
import type { Gate } from './gates.ts';
import type { GuestContext } from './guestContext.ts';

const WARNING = 'vnc ime field failed';

const isComposing = ({ isComposing, key }: KeyboardEvent) =>
  isComposing || ['Dead', 'Process', 'Unidentified'].includes(key);

/** Input methods and dead keys work in text fields only. So an unseen one has the focus in the canvas's place. */
export function offerImeField({ inPage }: GuestContext, input: Gate): void {
  input.whileOn((signal) => {
    const field = document.createElement('textarea');
    field.ariaLabel = document.title;
    field.style.cssText = 'position: fixed; inset: auto auto 0 50%; width: 1px; height: 1px; opacity: 0';
    /** By `code`, since the key may have another name by the time it is released. */
    const held = new Map<string, string>();

    const release = (code: string) => {
      const key = held.get(code);
      held.delete(code);
      if (key !== undefined) void inPage(WARNING, 'sendKey', key, false);
    };
    const releaseAll = () => [...held.keys()].forEach(release);
    const typeComposed = () => {
      if (field.value !== '') void inPage(WARNING, 'typeText', field.value);
      field.value = '';
    };
    field.addEventListener('keydown', (event) => {
      if (isComposing(event)) return;
      event.preventDefault();
      held.set(event.code, event.key);
      void inPage(WARNING, 'sendKey', event.key, true);
    });
    field.addEventListener('keyup', ({ code }) => release(code));
    field.addEventListener('blur', releaseAll);
    field.addEventListener('compositionend', typeComposed);
    field.addEventListener('input', (event) => event.isComposing || typeComposed());

    const focus = () => field.focus({ preventScroll: true });
    const mount = () => {
      document.body.append(field);
      focus();
    };
    const takeFromCanvas = ({ target }: Event) => {
      if (target instanceof Element && target.id === VNC_ELEMENT_IDS.canvas) focus();
    };
    addEventListener('focusin', takeFromCanvas, { signal });
    if (document.body) mount();
    else document.addEventListener('DOMContentLoaded', mount, { signal });
    return () => {
      releaseAll();
      field.remove();
    };
  });
}
