import { useState } from 'react';

/** How far the user has turned away from today, which is an `epochDay`. After midnight the new day is shown. */
export function useTurns(today: number): [turns: number, setTurns: (turns: number) => void] {
  const [turned, setTurned] = useState({ today, turns: 0 });
  const turns = turned.today === today ? turned.turns : 0;
  return [turns, next => setTurned({ today, turns: next })];
}
