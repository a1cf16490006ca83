import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
// First of all styles: it declares the order of the layers.
import '../../platform/theme/reset.css';
import '../../platform/theme/tokens.css';
import '../../platform/theme/forcedColors.css';
import { dropStrayKeys } from '../../platform/stray-input/strayKeys.ts';
import { catchStrayInput } from '../../platform/stray-input/catchStrayInput.ts';
import { Gallery } from './Gallery.tsx';
import { sections } from './sections.ts';

// As in the app's main window, so that trying the controls here shows which keys it takes from them.
catchStrayInput();
dropStrayKeys({ hasBot: () => true, onPressOutside() {} });
createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <Gallery sections={sections} />
  </StrictMode>,
);
