import Grow, { type GrowProps } from '@mui/material/Grow';
import { useEffect, useState } from 'react';

/** Of a hint. When its page is hidden, the timer that would end it is lost: it must not be there again with the page. */
export function HintTransition(props: GrowProps) {
  const [isOver, setOver] = useState(false);
  useEffect(() => () => setOver(true), []);
  return <Grow {...props} in={props.in === true && !isOver} />;
}
