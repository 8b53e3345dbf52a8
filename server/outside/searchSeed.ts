import type { Objects } from '../store/objects';

/** The addresses of the project's own pictures, those matching a word of the question first. */
export function searchSeed(objects: Objects, pictures: Record<string, string>, question: string): string[] {
  const asked = question.toLowerCase().match(/\p{L}{3,}/gu) ?? [];
  const matches = (words: string) =>
    asked.filter((word) => words.split(' ').some((own) => own.startsWith(word))).length;
  return Object.entries(pictures)
    .map(([name, words]) => ({ object: objects.get(name), rank: matches(words) }))
    .sort((a, b) => b.rank - a.rank)
    .flatMap(({ object }) => (object ? [objects.address(object)] : []));
}
