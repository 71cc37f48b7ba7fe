/*
 * Exercises an opened database through the platform's interface: which values survive storage, how
 * errors and transactions behave, and what overlapping calls see of each other. The setup opens a
 * database and creates one table, and the tests then work on that table through two helpers, one
 * binding a value into an insert and one reading the column back. Rows are read in the order of
 * their ids, so expected lists follow the order of the writes. Refused calls are usually followed
 * by a read, which shows that they left nothing behind.
 */
import { platform } from '#platform';
import type { SqlDatabase } from '../platform';
import { useTestPlatform } from '../testing/test-platform';

describe('an SQLite database', () => {
  useTestPlatform();
  let database: SqlDatabase;

  beforeEach(async () => {
    database = await platform.databases.open('test');
    // The column content has no type, so SQLite stores each value as it was bound; a TEXT column
    // would turn the number -0.1 into a text. The statement fails if the table is there already,
    // so every test needs an empty database.
    await database.run('CREATE TABLE note (id INTEGER PRIMARY KEY AUTOINCREMENT, content)');
  });

  function write(content: unknown) {
    return database.run('INSERT INTO note (content) VALUES (?)', [content]);
  }

  async function contents() {
    return (await database.select('SELECT content FROM note ORDER BY id')).map(
      (row) => row['content'],
    );
  }

  // Each value could break a different step: a null character may cut a text short where its end
  // is looked for instead of its length, letters outside ASCII take more bytes than characters,
  // and the time needs more than 32 bits.
  it.each([
    { name: 'quotes and comment signs', content: `'";--/*\\ DROP TABLE note` },
    { name: 'a null character', content: 'before\0after\0' },
    { name: 'a byte order mark', content: '\uFEFFtext' },
    { name: 'letters beyond the first plane', content: 'é 漢 😀' },
    { name: 'a million characters', content: 'é'.repeat(1_000_000) },
    { name: 'an empty text', content: '' },
    { name: 'a time in milliseconds', content: 1_767_225_600_123 },
    { name: 'the largest whole number', content: Number.MAX_SAFE_INTEGER },
    { name: 'a fraction', content: -0.1 },
    { name: 'null', content: null },
  ])('gives $name back unchanged', async ({ content }) => {
    await write(content);
    expect(await contents()).toEqual([content]);
  });

  it('gives the digits of a number back as a text when it is too large', async () => {
    // The INTEGER type makes SQLite convert the bound digits to a 64-bit integer, so the text
    // expected below has to be made when reading.
    await database.run('CREATE TABLE code (number INTEGER)');
    // The first is the largest integer a JavaScript number holds safely and comes back as a
    // number. The second would be rounded to 9007199254740992, and the third is the smallest
    // 64-bit integer, so both come back as digits.
    const codes = ['9007199254740991', '9007199254740993', '-9223372036854775808'];
    for (const code of codes) {
      await database.run('INSERT INTO code VALUES (?)', [code]);
    }
    const rows = await database.select('SELECT number FROM code ORDER BY rowid');
    expect(rows.map(({ number }) => number)).toEqual([Number(codes[0]), codes[1], codes[2]]);
  });

  it('takes a missing value for null, and a switch for 1 or 0', async () => {
    await write(undefined);
    await write(true);
    await write(false);
    expect(await contents()).toEqual([null, 1, 0]);
  });

  it.each([{ value: [1, 2] }, { value: new Uint8Array(2) }, { value: { a: 1 } }])(
    'refuses the structured value $value',
    async ({ value }) => {
      // The refusal has to arrive as a rejected promise; an error thrown directly by the call
      // would never reach this expectation.
      await expect(write(value)).rejects.toThrow(
        'A database column takes a text, a number or null',
      );
      expect(await contents()).toEqual([]);
    },
  );

  it('reports the new id and the number of changed rows', async () => {
    expect(await write('a')).toMatchObject({ lastInsertId: 1, changes: 1 });
    await write('b');
    expect(await database.run('UPDATE note SET content = 1')).toMatchObject({ changes: 2 });
    // No row has the id 7, so the count is 0 and not the 2 left over from the update before.
    expect(await database.run('DELETE FROM note WHERE id = 7')).toMatchObject({ changes: 0 });
  });

  it('runs all statements of a transaction or none', async () => {
    const insert = "INSERT INTO note (content) VALUES ('x')";
    // The third statement fails after the first two have run, so both the insert and the dropped
    // table have to be undone. The read that follows would itself fail if the table were gone.
    await expect(
      database.transaction([
        { sql: insert },
        { sql: 'DROP TABLE note' },
        { sql: 'SELECT * FROM none' },
      ]),
    ).rejects.toThrow('no such table: none');
    expect(await contents()).toEqual([]);

    const results = await database.transaction([
      { sql: insert },
      { sql: 'SELECT COUNT(*) AS number FROM note' },
    ]);
    // Each statement has a result at its own position, and the second one already counts the row
    // inserted by the first.
    expect(results[1].rows).toEqual([{ number: 1 }]);
  });

  it('never leaves a transaction open that would take in the next writes', async () => {
    for (const sql of [
      'BEGIN',
      '/* so */ begin; SELECT 1',
      "INSERT INTO note VALUES (1, 'x'); END",
    ]) {
      await expect(database.run(sql)).rejects.toThrow('has to be given as a whole');
    }
    // The last refused text starts with an insert, so the table is emptied to make the final check
    // independent of that row.
    await database.run('DELETE FROM note');
    await write('a');
    // Had one of the refused texts left a transaction open, this would undo the row just written.
    await expect(database.run('ROLLBACK')).rejects.toThrow('has to be given as a whole');
    expect(await contents()).toEqual(['a']);
  });

  it('runs by themselves the statements of a transaction that has others of its own', async () => {
    const insert = "INSERT INTO note (content) VALUES ('a')";
    const record = { sql: 'CREATE TABLE done (id)' };
    // SQLite refuses VACUUM inside a transaction, so this passes only if no further transaction is
    // put around the text. The line break ends the comment, which makes VACUUM a statement of its
    // own.
    await database.transaction([{ sql: `BEGIN; ${insert}; COMMIT; -- so\nVACUUM` }, record]);
    expect(await contents()).toEqual(['a']);

    const broken = database.transaction([{ sql: `BEGIN; ${insert}` }, { sql: 'DROP TABLE done' }]);
    await expect(broken).rejects.toThrow('has to be given as a whole');
    expect(await contents()).toEqual(['a']);
    // The table can still be read, so the statement after the broken one did not run.
    expect(await database.select('SELECT * FROM done')).toEqual([]);
  });

  describe('asked for several things at once', () => {
    it('answers each as if it were alone, in order', async () => {
      const insert = { sql: "INSERT INTO note (content) VALUES ('lost')" };
      // Nothing is awaited between the calls, so all seven are under way together.
      const answers = await Promise.allSettled([
        contents(),
        write('a'),
        contents(),
        database.transaction([insert, { sql: 'SELECT * FROM none' }]),
        write(['refused']),
        write('b'),
        contents(),
      ]);
      // The second insert gets id 2, not 3: undoing the failed transaction also takes back the id
      // used for its row, and the refused list never reaches the table.
      expect(answers).toMatchObject([
        { value: [] },
        { value: { lastInsertId: 1 } },
        { value: ['a'] },
        { reason: new Error('no such table: none') },
        { status: 'rejected' },
        { value: { lastInsertId: 2 } },
        { value: ['a', 'b'] },
      ]);
    });

    it('stores what there is room for', async () => {
      // At 4096 bytes a page this leaves about 80 KB, enough for the short texts but not for a
      // million characters. The failed write must not take its neighbours with it.
      await database.run('PRAGMA max_page_count = 20');
      const texts = ['small', 'x'.repeat(1_000_000), 'small too'];
      const answers = await Promise.allSettled(texts.map(write));
      expect(answers).toMatchObject([
        { status: 'fulfilled' },
        { reason: { message: expect.stringContaining('The disk is full') } },
        { status: 'fulfilled' },
      ]);
      expect(await contents()).toEqual(['small', 'small too']);
    });
  });

  it('runs a text of several statements, but binds values to a single one only', async () => {
    // Only the semicolon after the closing quote and the last one end a statement; the one in
    // 'a;b' belongs to the text.
    await database.run(
      "INSERT INTO note (content) VALUES ('a;b'); -- first\nDELETE FROM note WHERE id = 9;",
    );
    expect(await contents()).toEqual(['a;b']);
    await expect(
      database.run('DELETE FROM note WHERE id = ?; DROP TABLE note', [1]),
    ).rejects.toThrow('single statement');
    // The row has the id 1, so its survival shows that not even the first statement ran.
    expect(await contents()).toEqual(['a;b']);
  });

  it('sees a table whose columns changed since the statement was first used', async () => {
    await write('a');
    await database.select('SELECT * FROM note');
    await database.run('ALTER TABLE note ADD COLUMN more DEFAULT 5');
    // The same text as before has to bring the new column along, with its default filled in for
    // the older row.
    expect(await database.select('SELECT * FROM note')).toEqual([{ id: 1, content: 'a', more: 5 }]);
  });

  it('does not enforce foreign keys', async () => {
    await database.run('CREATE TABLE child (parent INTEGER REFERENCES note (id))');
    // No note has the id 99, so an enforced reference would make this insert fail.
    await database.run('INSERT INTO child VALUES (99)');
    expect(await database.select('SELECT parent FROM child')).toEqual([{ parent: 99 }]);
  });
});
