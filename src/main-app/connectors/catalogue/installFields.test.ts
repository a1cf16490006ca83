import { expect, test } from 'vitest';
import { missingRequiredFieldsError } from '../registry/writes/pluginWrites.ts';
import { pluginFieldsFromJsonSchema } from './installFields.ts';

test('each variable gets a field, or is named as one that can’t have any', () => {
  const { fields, unsupportedFieldKeys } = pluginFieldsFromJsonSchema({
    required: ['apiKey'],
    properties: {
      apiKey: { type: 'string', description: 'From your profile' },
      region: { type: 'string', title: 'Region', writeOnly: true, enum: ['eu', 'us'], default: 'mars' },
      retries: { type: 'integer', placeholder: '3', default: 3 },
      pin: { type: 'string', title: '', format: 'Password' },
      nested: { type: 'object' },
      odd: { type: 'string', enum: [{}] },
    },
  });
  const plain = { isRequired: false, isSecret: false };
  expect(fields).toEqual([
    {
      key: 'apiKey',
      label: 'Api key',
      type: 'text',
      placeholder: 'apiKey',
      isRequired: true,
      isSecret: true,
      hint: 'From your profile',
    },
    { ...plain, key: 'region', label: 'Region', type: 'text', placeholder: 'region', options: ['eu', 'us'] },
    { ...plain, key: 'retries', label: 'Retries', type: 'number', placeholder: '3', defaultValue: 3 },
    { ...plain, key: 'pin', label: 'Pin', type: 'text', placeholder: 'pin', isSecret: true },
  ]);
  expect(unsupportedFieldKeys).toEqual(['nested', 'odd']);
  expect(pluginFieldsFromJsonSchema({ properties: [] })).toEqual({ fields: [], unsupportedFieldKeys: [] });
});

test('an error about missing values tells the Bot what to ask the user for', () => {
  const missing = [
    { label: 'Key', key: 'apiKey' },
    { label: 'Region', key: 'region' },
  ];
  expect(missingRequiredFieldsError('Almanac', missing)).toMatchObject({
    code: 'mcp-config/missing-required-fields',
    detail:
      '"Almanac" needs a value for Key, Region before it can be installed. Ask the user for it and pass it in "values" (keys: apiKey, region), then try again.',
    failure: { kind: 'missing_required_fields', pluginName: 'Almanac', fields: missing },
  });
  expect(missingRequiredFieldsError('Almanac', missing.slice(1)).detail).toContain('(key: region)');
});
