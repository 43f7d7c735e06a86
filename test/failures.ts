import { afterAll, beforeEach, type RunnerTask } from 'vitest'

/** Adds to the error of each test that fails what there is to see then. */
export function addToFailures(look: (test: string) => Promise<string>): void {
  const tell = async ({ name, result }: RunnerTask) => {
    const error = result?.errors?.[0]
    if (error) error.message += `\n\n${await look(name)}\n`
  }
  beforeEach(({ task, onTestFailed }) => onTestFailed(() => tell(task)))
  // What fails before all tests of a file is an error of the file.
  // biome-ignore lint/correctness/noEmptyPattern: vitest reads from it that nothing else is asked for
  afterAll(({}, file) => tell(file as RunnerTask))
}
