import { type Line, OpenAnswer } from '../web/open_answer.ts';
import { refusalBody, refusalOf } from './refusals.ts';

/** The app gives up after a minute without a sign of life. */
const beat = 10_000;
const signOfLife = ': wait\n\n';

/**
 * Sends an answer piece by piece. It begins with the first piece, or after a while without one: so what fails at once
 * is refused like any request, and a slow model is not taken for a dead one.
 */
export async function answerInPieces(pieces: AsyncIterable<string>): Promise<OpenAnswer> {
  const iterator = pieces[Symbol.asyncIterator]();
  const first = iterator.next();
  let timer: NodeJS.Timeout | undefined;
  const late = new Promise<boolean>(resolve => {
    timer = setTimeout(resolve, beat, true);
  });
  const isLate = await Promise.race([first.then(() => false), late]).finally(() => clearTimeout(timer));
  return new OpenAnswer(line => {
    if (isLate) line.send(signOfLife);
    void send(line, first, iterator);
  });
}

async function send(
  line: Line,
  first: Promise<IteratorResult<string>>,
  rest: AsyncIterator<string>,
): Promise<void> {
  const timer = setInterval(() => line.send(signOfLife), beat);
  line.onEnd(() => {
    clearInterval(timer);
    void rest.return?.();
  });
  try {
    for (let next = await first; !next.done; next = await rest.next()) {
      line.send(eventOf({ choices: [{ delta: { content: next.value } }] }));
    }
    line.send('data: [DONE]\n\n');
    line.end();
  } catch (error) {
    // The connection is ended in order. Broken off, it could take the reason along before that is read.
    line.send(eventOf({ error: refusalBody(refusalOf(error)) }));
    line.end();
  }
}

function eventOf(content: object): string {
  return `data: ${JSON.stringify(content)}\n\n`;
}
