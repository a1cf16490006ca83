import { expect, onTestFinished, test } from 'vitest';
import { resolvePopupOwner } from './popupOwner.ts';

test.each([
  ['in a submenu', 'row', 'trigger'],
  ['in the list of a select', 'option', 'field'],
  ['in no popup', 'field', 'field'],
  ['in a popup that nothing claims', 'lost', null],
  ['in a menu of the page itself', 'fixed', null],
])('what is %s belongs to: $2', (_, from, owner) => {
  const page = document.body.appendChild(document.createElement('div'));
  onTestFinished(() => page.remove());
  page.innerHTML = `
    <button id="trigger" aria-controls='other "menu'></button>
    <div id='"menu' data-component="menu-popup"><a id="parent" aria-controls="submenu"></a></div>
    <div id="submenu" data-menu-popup><a id="row"></a><a aria-controls="submenu"></a></div>
    <button id="field" aria-controls="list"></button>
    <div data-component="select-popup"><div id="list" role="listbox"><a id="option"></a></div></div>
    <div id="alone" data-component="popover-popup"><a id="lost"></a></div>
    <div role="menu"><a id="fixed"></a></div>`;
  expect(resolvePopupOwner(page.querySelector(`#${from}`)!)?.id ?? null).toBe(owner);
});
