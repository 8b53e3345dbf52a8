import type { WhiteboardConnection } from '../../records';
import { arrowDrawing } from '../../rules/arrowDrawing';
import { LINE_HEIGHT, labelLook, PADDING } from './nodeText';

interface MovingArrowProps {
  path: readonly number[];
  arrow: Partial<WhiteboardConnection>;
}

/** An arrow that is being drawn or follows what moves. The page paints only where it is; a canvas would paint all. */
export function MovingArrow({ path, arrow }: MovingArrowProps) {
  const { stroke = 'black', strokeWidth = 1, dash, text } = arrow;
  const { shaft, heads } = arrowDrawing(path, arrow);
  const { x, y, width, size, family, color } = labelLook(arrow, path);
  return (
    <>
      <svg aria-hidden="true" className="board-moving-arrow" stroke={stroke} strokeWidth={strokeWidth}>
        <path d={shaft} fill="none" strokeDasharray={dash?.join(' ')} />
        <path d={heads} fill={strokeWidth ? stroke : 'none'} />
      </svg>
      {text ? (
        <div
          dir="auto"
          className="board-moving-label"
          style={{
            left: x,
            top: y,
            width,
            padding: `0 ${PADDING}px`,
            color,
            font: `${size}px/${LINE_HEIGHT} ${family}`,
          }}
        >
          {text}
        </div>
      ) : null}
    </>
  );
}
