import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
// First of all styles: it declares the order of the layers.
import '../../platform/theme/reset.css';
import '../../platform/theme/tokens.css';
import '../../platform/theme/forcedColors.css';
import { Gallery } from './Gallery.tsx';
import { sections } from './sections.ts';

createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <Gallery sections={sections} />
  </StrictMode>,
);
