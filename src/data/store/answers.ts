import type { Model, Values } from '../model/Model';
import type { Sent } from '../operation/onTheWay';

/** A record as it was when it was sent. */
export interface SentRecord extends Sent {
  /** The id that the server knows it by. */
  id: unknown;
  data: Values;
  /** Names of the values that were changes. */
  changed: readonly string[];
}

const keysOf = (values: object | null): string[] => Object.keys(values ?? {});

export const noteSent = (record: Model): SentRecord => ({
  record,
  id: record.phantom ? record.id : record.getSavedId(),
  data: { ...record.data },
  changed: keysOf(record.modified),
});

/** The values in an answer. Some servers answer a number or a word, and not all answer each of the fields. */
export const readAnswers = (rows: readonly unknown[]): Values[] =>
  rows
    .filter((row) => typeof row === 'object' && row !== null)
    .map((row) =>
      Object.fromEntries(Object.entries(row as Values).filter(([, value]) => value !== undefined)),
    );

/**
 * Finds the answer for each record that was sent. Ids decide, whatever the order or the number of the answers. Those
 * that name none of the records, as for new ones, go by their place, or by their values where these speak against it.
 * What could still mean several records is left out: a wrong id would lead later changes to somebody else's row. So is what
 * doesn't repeat all that was entered, where a server has answered rows of others, too.
 */
export function matchAnswers(
  sent: readonly SentRecord[],
  answers: readonly Values[],
  hasOthers?: boolean,
): Map<Model, Values> {
  const found = new Map<Model, Values>();
  const isNew = !!sent[0]?.record.phantom;
  const byId = new Map(sent.flatMap(({ record, id }) => [id, record.id].map((key) => [String(key), record])));
  const nameless = answers.filter((answer) => {
    const id = answer[sent[0]?.record.idProperty ?? ''];
    const record = id == null ? undefined : byId.get(String(id));
    if (record) {
      found.set(record, answer);
    }
    return !record && (isNew || id == null);
  });

  const open = new Set(sent.filter(({ record }) => !found.has(record)));
  const isComplete = nameless.length === open.size;
  if (hasOthers || (isNew && nameless.length > open.size)) {
    return new Map([...found, ...findEntered([...open], nameless, !!hasOthers)]);
  }
  const places = [...open];
  const take = (answer: Values, each?: SentRecord) => {
    if (each) {
      open.delete(each);
      found.set(each.record, answer);
    }
    return !each;
  };
  const moved = nameless.filter((answer, place) => {
    const each = places[place];
    return take(answer, isComplete && each && !compare(each, answer).differs ? each : undefined);
  });
  const unclear = moved.filter((answer) => take(answer, findBest([...open], answer, isComplete)));
  for (const answer of isComplete ? unclear : []) {
    take(answer, [...open][0]);
  }
  return found;
}

/** Finds new records among more rows than were sent, by all that was entered into them. */
function findEntered(
  open: readonly SentRecord[],
  answers: readonly Values[],
  hasOthers: boolean,
): Map<Model, Values> {
  const found = new Map<Model, Values>();
  // What has come of the new records alone, such as a series, begins with them.
  const isOwn = (answer: Values) => open.some((each) => countEntered(each, answer) > 0);
  const isSeries = !hasOthers && answers.every(isOwn);
  const rows = new Set(answers);
  for (const each of open) {
    const [answer, ...more] = [...rows].filter((row) => countEntered(each, row) >= 0);
    if (answer && (isSeries || !more.length)) {
      rows.delete(answer);
      found.set(each.record, answer);
    }
  }
  return found;
}

/** The record whose values the answer repeats most. */
function findBest(open: readonly SentRecord[], answer: Values, takesFirst: boolean): SentRecord | undefined {
  let most = 0;
  let best: SentRecord[] = [];
  for (const each of open) {
    const { count, differs } = compare(each, answer);
    const rank = count && !differs ? Number.POSITIVE_INFINITY : count;
    if (rank > most) {
      most = rank;
      best = [];
    }
    if (rank && rank === most) {
      best.push(each);
    }
  }
  return takesFirst || best.length === 1 ? best[0] : undefined;
}

/**
 * How many of the values that were entered into a new record the answer repeats, or -1 where it has others instead. Some
 * servers trim texts, and write all else as one.
 */
function countEntered({ record, data }: SentRecord, answer: Values): number {
  const asText = (value: unknown) => String(value ?? '').trim();
  let count = 0;
  for (const name of Object.keys(answer)) {
    const field = record.getField(name);
    const entered = asText(data[name]);
    const isEntered = name !== record.idProperty && entered !== asText(field?.read(undefined, record));
    if (isEntered && field?.persist !== false) {
      if (entered !== asText(field ? field.read(answer[name], record) : answer[name])) {
        return -1;
      }
      count++;
    }
  }
  return count;
}

/** How many of a record's values the answer repeats, and whether it has others instead. */
function compare({ record, data }: SentRecord, answer: Values): { count: number; differs: boolean } {
  let count = 0;
  let differs = false;
  for (const name of Object.keys(answer)) {
    const field = record.getField(name);
    if (field?.persist !== false && name !== record.idProperty && data[name] !== undefined) {
      const value = field?.convert ? field.convert(answer[name], record) : answer[name];
      const isSame = record.isEqual(value, data[name]);
      count += isSame ? 1 : 0;
      differs ||= !isSame;
    }
  }
  return { count, differs };
}

/** Takes over what the server says of a saved record. What was changed since it was sent stays a change. */
export function settle(sent: SentRecord, answer: Values = {}): void {
  const { record, id, data, changed } = sent;
  const { idProperty } = record;
  const later: Values = {};
  const before: Values = {};
  // What was changed back meanwhile isn't among the changes any more.
  for (const name of new Set([...changed, ...keysOf(record.modified)])) {
    if (!record.isEqual(record.data[name], data[name])) {
      later[name] = record.data[name];
      before[name] = data[name];
    }
  }
  const own = Object.entries(answer).filter(([name, value]) =>
    // The same id may come as a text.
    name === idProperty
      ? value != null && String(value) !== String(id)
      : name in record.data || record.getField(name),
  );
  record.set(before, { silent: true, convert: false });
  // A changed id that the server doesn't confirm isn't the one it has.
  record.set(record.isModified(idProperty) ? { [idProperty]: id } : {}, { silent: true, convert: false });
  record.set(Object.fromEntries(own), { silent: true });
  // What the server has put back is no change any more, but others still show what was sent.
  const saved = record.modified && [...new Set([...changed, ...keysOf(record.modified)])];
  record.commit(true);
  // Whoever hears of it asks what is still to be saved.
  (sent as Sent).data = undefined;
  const changedSince = record.set(later, { silent: true, convert: false });
  // Only now, as nobody may take the values that were sent for new ones.
  record.callJoined('afterCommit', [saved]);
  if (changedSince) {
    record.callJoined('afterEdit', [changedSince]);
  }
}
