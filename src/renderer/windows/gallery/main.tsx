import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
// First of all styles: it declares the order of the layers.
import '../../platform/theme/reset.css';
import '../../platform/theme/tokens.css';
import '../../platform/theme/forcedColors.css';
import { dropStrayKeys } from '../../platform/stray-input/strayKeys.ts';
import { refuseSecondPresses } from '../../platform/stray-input/secondPress.ts';
import { writeOnAfterPresses } from '../../platform/stray-input/writeOnAfterPresses.ts';
import { Gallery } from './Gallery.tsx';
import { sections } from './sections.ts';

// As in the app's main window, so that whoever tries the controls here notices a key that it takes from them.
refuseSecondPresses();
writeOnAfterPresses();
dropStrayKeys({ hasBot: () => true, onPressOutside() {} });
createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <Gallery sections={sections} />
  </StrictMode>,
);
