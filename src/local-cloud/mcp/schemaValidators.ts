import { createHash } from 'node:crypto';
import type {
  JsonSchemaType,
  JsonSchemaValidator,
  jsonSchemaValidator as SchemaCompiler,
} from '@modelcontextprotocol/client';
import { AjvJsonSchemaValidator } from '@modelcontextprotocol/client/validators/ajv';

/** Compiling a schema costs far more than checking a value with it, and each session brings the same ones again. */
export class JsonSchemaValidatorCache implements SchemaCompiler {
  readonly #max: number;
  readonly #createCompiler: () => SchemaCompiler;
  #compiler: SchemaCompiler;
  readonly #validators = new Map<string, JsonSchemaValidator<unknown>>();

  constructor({
    maxSchemasPerCompiler = 2048,
    createCompiler = (): SchemaCompiler => new AjvJsonSchemaValidator(),
  } = {}) {
    this.#max = maxSchemasPerCompiler;
    this.#createCompiler = createCompiler;
    this.#compiler = createCompiler();
  }

  get compiledSchemaCount(): number {
    return this.#validators.size;
  }

  /** Nothing is compiled before the first check: most tools are never called. */
  getValidator<T>(schema: JsonSchemaType): JsonSchemaValidator<T> {
    return (input) => this.compile<T>(schema)(input);
  }

  compile<T>(schema: JsonSchemaType): JsonSchemaValidator<T> {
    const text = JSON.stringify(schema);
    const key = createHash('sha256').update(text).digest('base64url');
    const known = this.#validators.get(key);
    if (known) return known as JsonSchemaValidator<T>;
    if (this.#validators.size >= this.#max) {
      // A compiler keeps all that it has ever compiled.
      this.#compiler = this.#createCompiler();
      this.#validators.clear();
    }
    // Two schemas with the same id would clash inside a compiler.
    const compiler = text.includes('"$id"') ? this.#createCompiler() : this.#compiler;
    const validator = compiler.getValidator<T>(schema);
    this.#validators.set(key, validator as JsonSchemaValidator<unknown>);
    return validator;
  }
}
