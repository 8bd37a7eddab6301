import ts from 'typescript'
import { expect, test } from 'vitest'
import { normalizeAnswer } from './answer'

const { config } = ts.readConfigFile('tsconfig.json', ts.sys.readFile)
const { fileNames, options } = ts.parseJsonConfigFileContent(config, ts.sys, process.cwd())
const program = ts.createProgram(
  fileNames.filter((name) => /\/src\/.*(?<!\.test)\.ts$/.test(name)),
  options,
)
const checker = program.getTypeChecker()
const isOurs = (file?: ts.SourceFile) => file?.fileName.includes('/src/')

/** The answer types of all requests in some code. */
function* answersIn(code: ts.Node): Iterable<ts.Type> {
  const isCall =
    ts.isCallExpression(code) && /^(portalHttpClient\.|uploadForm$)/.test(code.expression.getText())
  if (isCall && code.typeArguments) yield checker.getTypeFromTypeNode(code.typeArguments[0]!)
  for (const child of code.getChildren()) yield* answersIn(child)
}

const partsOf = (type: ts.Type) => (type.isUnion() ? type.types : [type])

/** All fields of an answer, nested ones too. */
function* fieldsOf(type: ts.Type, seen: Set<ts.Type>): Iterable<[name: string, type: ts.Type]> {
  if (seen.has(type)) return
  seen.add(type)
  for (const part of partsOf(type)) {
    const rows = part.getNumberIndexType() ?? part.getStringIndexType()
    if (rows) yield* fieldsOf(rows, seen)
    for (const field of part.getProperties()) {
      if (!isOurs(field.valueDeclaration?.getSourceFile())) continue
      const fieldType = checker.getTypeOfSymbol(field)
      yield [field.name, fieldType]
      yield* fieldsOf(fieldType, seen)
    }
  }
}

const examples: Record<string, unknown> = { list: [], number: 1, string: '1.5' }
const typeName = (value: unknown) => (Array.isArray(value) ? 'list' : typeof value)
const typeNames = (type: ts.Type) =>
  partsOf(type).map((part) =>
    checker.isArrayType(part)
      ? 'list'
      : checker.typeToString(checker.getBaseTypeOfLiteralType(part)),
  )

test('answer types declare each field with the type that normalizeAnswer gives it', () => {
  const seen = new Set<ts.Type>()
  const answers = program
    .getSourceFiles()
    .filter(isOurs)
    .flatMap((file) => [...answersIn(file)])
  const wrong = answers
    .flatMap((answer) => [...fieldsOf(answer, seen)])
    .flatMap(([name, type]) => {
      const declared = typeNames(type)
      return declared
        .filter((expected) => expected in examples)
        .map((expected) => typeName(normalizeAnswer({ [name]: examples[expected] })[name]))
        .filter((actual) => !declared.includes(actual))
        .map((actual) => `${name}, declared as ${declared.join(' | ')}, comes as ${actual}`)
    })
  expect(wrong).toEqual([])
})
