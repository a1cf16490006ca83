import {
  VNC_ELEMENT_IDS as ids,
  VNC_MODULES,
  VNC_OPEN_CLASS,
  vncStateClass,
} from '../../contracts/bridges/vncClient.ts';

/** Has all the controls of a stand-alone client, which the app hides. */
export const screenPage = `<!doctype html>
<html lang="en" class="${vncStateClass('loading')}">
<meta charset="utf-8">
<title>Remote desktop</title>
<style>
  html, body { height: 100%; margin: 0; overflow: hidden; font: 14px system-ui, sans-serif; color: #e8edf2 }
  canvas { display: block; width: 100%; height: 100%; object-fit: contain; outline: 0 }
  #${ids.controlBarAnchor}, #${ids.status}, #${ids.transition} { position: fixed; background: #10181fd9 }
  #${ids.controlBarAnchor} { inset: 40% auto auto 0; padding: 8px }
  #${ids.controlBar}:not(.${VNC_OPEN_CLASS}) { display: none }
  #${ids.status} { inset: auto 0 0; padding: 4px 8px }
  #${ids.transition} { inset: 0; background: #10181f80 }
  .${vncStateClass('connected')} #${ids.transition} { display: none }
</style>
<canvas id="${ids.canvas}" width="0" height="0" tabindex="0"></canvas>
<div id="${ids.transition}"></div>
<div id="${ids.controlBarAnchor}">
  <div id="${ids.controlBar}" class="${VNC_OPEN_CLASS}">
    <p id="${ids.logo}">Remote desktop</p>
    <textarea id="${ids.clipboard}" aria-label="Clipboard"></textarea>
  </div>
  <button id="${ids.controlBarHandle}" aria-label="Controls" onclick="previousElementSibling.classList.toggle('${VNC_OPEN_CLASS}')">⋮</button>
</div>
<div id="${ids.status}" role="status"></div>
<script type="module" src="${VNC_MODULES.ui}"></script>
</html>`;
