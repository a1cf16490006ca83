import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
// First of all styles: it declares the order of the layers.
import '../../platform/theme/reset.css';
import '../../platform/theme/tokens.css';
import { afterNextPaint } from './afterNextPaint.ts';
import { dressDocument } from './dressDocument.ts';
import { StartingPage } from './StartingPage.tsx';

const { boot, startup } = globalThis.tamb;
startup.noteAlive();
dressDocument(boot);
createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <StartingPage />
  </StrictMode>,
);
afterNextPaint(startup.noteBootGateLanded);
