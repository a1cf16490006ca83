import { expect, test } from 'vitest';
import { createMarkupFilter } from './writtenMarkup.ts';

test.each([
  [['<template shadowrootmode="closed">'], '<template data-shadowrootmode="closed">'],
  [['<Template\nSHADOWrootmode=open>'], '<Template\ndata-SHADOWrootmode=open>'],
  [['<temp', 'late shad', 'owrootmo', 'de=open>'], '<template data-shadowrootmode=open>'],
  [['<template id=""', 's', 'hadowrootmode=open>'], '<template id=""data-shadowrootmode=open>'],
  [['İİ<template sshadow shadowrootmode=open>'], 'İİ<template sshadow data-shadowrootmode=open>'],
  [['<template>apples', '</template> in shadows.'], '<template>apples</template> in shadows.'],
  [['All the beds', ' as'], 'All the beds as'],
  [['the shadow'], 'the shadow'],
])('writes %j without a declared shadow root', (pieces, markup) => {
  const filter = createMarkupFilter();
  expect(pieces.map(filter).join('')).toBe(markup);
});
