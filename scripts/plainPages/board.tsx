import { DragDropContext, Draggable, type DraggableProvided, Droppable, type DropResult } from '@hello-pangea/dnd';
import { memo, type Ref, useState } from 'react';
import { Face, type Item, items, show } from './page';

const COLUMNS = Array.from({ length: 6 }, (_, index) => ({
  title: `Column ${index + 1}`,
  cards: items(COUNT, `Card ${index + 1}-`),
}));

const IN_VIEW = 10;
const ROW = 82;

type Column = (typeof COLUMNS)[number];

function Board() {
  const [columns, setColumns] = useState(COLUMNS);
  const drop = ({ source, destination }: DropResult) => {
    if (destination) setColumns((all) => moved(all, source, destination));
  };
  return (
    <>
      <Search columns={columns} />
      <DragDropContext onDragEnd={drop}>
        <div className="strip">
          {columns.map((column) => (
            <ColumnOfCards key={column.title} column={column} />
          ))}
        </div>
      </DragDropContext>
    </>
  );
}

function Search({ columns }: { columns: Column[] }) {
  const [isOpen, setIsOpen] = useState(false);
  const [words, setWords] = useState('');
  if (!isOpen) return <button type="button" aria-label="Search" onClick={() => setIsOpen(true)} />;
  const found = words
    ? columns.flatMap(({ cards }) => cards.filter(({ text }) => text.toLowerCase().includes(words)))
    : [];
  return (
    <dialog open>
      <input autoFocus value={words} onChange={({ target }) => setWords(target.value.toLowerCase())} />
      <ul>
        {found.slice(0, IN_VIEW).map((card) => (
          <li key={card.text} aria-label={card.text}>
            <Face item={card} />
          </li>
        ))}
      </ul>
    </dialog>
  );
}

const ColumnOfCards = memo(({ column }: { column: Column }) => (
  <section className="column">
    <h2 aria-label={column.title}>{column.title}</h2>
    <Droppable
      droppableId={column.title}
      mode="virtual"
      renderClone={(provided, _, { source }) => <Card card={column.cards[source.index]} provided={provided} />}
    >
      {({ innerRef }) => <Cards cards={column.cards} scroller={innerRef} />}
    </Droppable>
  </section>
));

/** All of one height, which is the quickest way: nothing has to be measured. */
function Cards({ cards, scroller }: { cards: Item[]; scroller: Ref<HTMLDivElement> }) {
  const [first, setFirst] = useState(0);
  return (
    <div
      ref={scroller}
      style={{ height: (IN_VIEW - 2) * ROW, overflow: 'auto' }}
      onScroll={({ currentTarget }) => setFirst(Math.floor(currentTarget.scrollTop / ROW))}
    >
      <div style={{ height: cards.length * ROW, paddingTop: first * ROW, boxSizing: 'border-box' }}>
        {cards.slice(first, first + IN_VIEW).map((card, at) => (
          <Draggable key={card.text} draggableId={card.text} index={first + at}>
            {(provided) => <Card card={card} provided={provided} />}
          </Draggable>
        ))}
      </div>
    </div>
  );
}

const Card = ({ card, provided }: { card: Item | undefined; provided: DraggableProvided }) => (
  <div
    ref={provided.innerRef}
    {...provided.draggableProps}
    {...provided.dragHandleProps}
    role="button"
    tabIndex={0}
    aria-label={card?.text}
    style={{ height: ROW, ...provided.draggableProps.style }}
  >
    <div className="card">{card && <Face item={card} />}</div>
  </div>
);

interface Place {
  droppableId: string;
  index: number;
}

/** Only the columns concerned are new. */
function moved(columns: Column[], from: Place, to: Place): Column[] {
  const card = columns.find(({ title }) => title === from.droppableId)?.cards[from.index];
  return columns.map((column) => {
    if (!card || ![from.droppableId, to.droppableId].includes(column.title)) return column;
    const cards = column.cards.filter((other) => other !== card);
    if (column.title === to.droppableId) cards.splice(to.index, 0, card);
    return { ...column, cards };
  });
}

show('launch', Board);
