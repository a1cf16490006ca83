import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
// First of all styles: it declares the order of the layers.
import '../../platform/theme/reset.css';
import '../../platform/theme/tokens.css';
import { StartingPage } from '../../shell/app-view/StartingPage.tsx';
import { afterNextPaint } from './afterNextPaint.ts';
import { dressDocument } from './dressDocument.ts';

const { boot, startup } = globalThis.tamb;
startup.noteAlive();
dressDocument(boot);
const root = createRoot(document.getElementById('root')!);
root.render(
  <StrictMode>
    <StartingPage />
  </StrictMode>,
);
afterNextPaint(startup.noteBootGateLanded);
// All the rest comes in files of its own, so that the first paint never waits for it.
void import('./openMainWindow.tsx').then(({ openMainWindow }) => openMainWindow(root, globalThis.tamb));
