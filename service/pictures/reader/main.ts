import type { PictureWord } from '../picture_reader.ts';
import { loadLibraries } from './libraries.ts';
import { readWords } from './read_words.ts';

// Whoever sends a picture waits for its words before the next one. Null stands for a picture that cannot be read.
const libraries = loadLibraries(process.argv[2] ?? '');
process.on('message', async (picture: Uint8Array) => {
  const words = await libraries
    .then(loaded => readWords(loaded, picture))
    .catch((): readonly PictureWord[] | null => null);
  process.send?.(words);
});
// This process ends with the service, however that ends.
process.on('disconnect', () => process.exit());
