import type { BridgeChannels } from '../../contract/channels.ts';
import { ANSWER_CHANNEL, type Answer, type AskedQuestion } from './questionAnswer.ts';

/** Runs in the bridge's world of a question's window, whose document is empty. */
declare const bridge: BridgeChannels;

const style = `
  :root { color-scheme: light dark; --text: #141210; --page: #fbfaf8; --accent: #2b6cbf; --on-accent: #fff; }
  @media (prefers-color-scheme: dark) {
    :root { --text: #f0f0f0; --page: #141414; --accent: #599ce7; --on-accent: #10161d; }
  }
  body { margin: 0; height: 100vh; box-sizing: border-box; padding: 24px; display: flex; flex-direction: column;
    gap: 12px; background: var(--page); color: var(--text); font: 14px/1.45 Figtree, system-ui, sans-serif; }
  h1 { margin: 0; font-size: 16px; font-weight: 600; }
  p { margin: 0; flex: 1; overflow: auto; white-space: pre-wrap;
    color: color-mix(in srgb, var(--text) 72%, transparent); }
  footer { display: flex; justify-content: flex-end; gap: 8px; }
  button { font: inherit; font-weight: 500; padding: 7px 14px; border: 0; border-radius: 8px; color: inherit;
    background: color-mix(in srgb, var(--text) 9%, transparent); }
  button.main { background: var(--accent); color: var(--on-accent); }
  button:hover { filter: brightness(1.08); }
  input { font: inherit; padding: 7px 10px; border-radius: 8px; color: inherit; background: none;
    border: 1px solid color-mix(in srgb, var(--text) 25%, transparent); }
  :focus-visible { outline: 2px solid var(--accent); outline-offset: 2px; }
`;

function add<Name extends keyof HTMLElementTagNameMap>(parent: Element, name: Name, text = '') {
  const element = document.createElement(name);
  element.textContent = text;
  parent.append(element);
  return element;
}

function addField(text: string, label: string): HTMLInputElement {
  const field = add(document.body, 'input');
  field.value = text;
  field.ariaLabel = label;
  field.spellcheck = false;
  // Typing replaces a file's name and keeps its ending.
  field.setSelectionRange(0, text.replace(/(?<=.)\.\w+$/, '').length);
  return field;
}

function draw({ title, message, detail, text, buttons, defaultButton, cancelButton }: AskedQuestion): void {
  document.title = title;
  add(document.head, 'style', style);
  add(document.body, 'h1', message);
  add(document.body, 'p', detail);
  const field = text === undefined ? null : addField(text, message);
  const answer = (button: number) =>
    bridge.note(ANSWER_CHANNEL, { button, text: field?.value ?? '' } satisfies Answer);
  field?.addEventListener('keydown', ({ key, isComposing }) => {
    if (key === 'Enter' && !isComposing) answer(defaultButton);
  });
  const footer = add(document.body, 'footer');
  for (const [number, label] of buttons.entries()) {
    const button = add(footer, 'button', label);
    button.onclick = () => answer(number);
    if (number !== defaultButton) continue;
    button.className = 'main';
    (field ?? button).focus();
  }
  addEventListener('keydown', ({ key }) => key === 'Escape' && answer(cancelButton));
}

addEventListener('DOMContentLoaded', () => draw(JSON.parse(bridge.args[0] ?? '') as AskedQuestion));
