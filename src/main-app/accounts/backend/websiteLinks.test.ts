import { expect, test } from 'vitest';
import { rewriteCommercialWebsiteUrl } from './websiteLinks.ts';

const moved = 'https://tenant.example/dashboard/usage?tab=1#now';
test.each([
  ['https://www.shop.example/dashboard/usage?tab=1#now', moved],
  ['https://shop.example/dashboard/usage?tab=1#now', moved],
  ['http://shop.example/dashboard', null],
  ['https://shop.example:8443/dashboard', null],
  ['https://ada@shop.example/dashboard', null],
  ['https://evil-shop.example/dashboard', null],
  ['https://shop.example//evil.example/dashboard', null],
  ['https://shop.example/blog', null],
  ['no address', null],
])('a link to %s is moved to the tenant’s website, or left', (url, expected) => {
  const rewritten = rewriteCommercialWebsiteUrl({
    url,
    websiteUrl: 'https://tenant.example/start',
    commercialWebsiteUrl: 'https://www.shop.example',
  });
  expect(rewritten).toBe(expected ?? url);
});
