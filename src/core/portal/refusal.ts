/** Why something couldn't be done, in words for the person: the portal itself has told no reason. */
export class Refusal extends Error {
  override name = 'Refusal'
}
