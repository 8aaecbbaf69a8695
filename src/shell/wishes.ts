/** What a tap leads to, with all that is asked on the way; past as soon as another one has led the user on. */
export interface Wish {
  /** So many steps had been taken when it last led him on. */
  step: number
  hasLed?: boolean
}

/** A page did not open: whoever has asked for it has gone on by now. */
export class Left extends Error {}

/** Which tap has led where, so that a late answer leads nobody away from where he has gone since. */
class Wishes {
  /** Answers on their way that may lead to a page. */
  private questions = new Map<() => void, Wish>()
  /** How often the user has gone on to another page. */
  private steps = 0
  private latest: Wish = { step: 0 }
  /** While the code runs that waited for an answer: what had asked for it. */
  private answered?: Wish
  private answerEnds?: ReturnType<typeof setTimeout>

  /** What the code that runs now works for. */
  get present(): Wish {
    return this.answered ?? this.latest
  }

  /** The user has tapped or pressed something. */
  begin(): void {
    this.latest = { step: this.steps }
    this.answered = undefined
  }

  /**
   * An answer leads nobody on who has gone on meanwhile: what follows from it may open a page only as long as no later tap
   * has done so. To be called with the question, and its result with the answer.
   */
  question(): () => void {
    const wish = this.present
    const answer = () => {
      this.questions.delete(answer)
      this.goOnWith(wish)
    }
    // What a page asks as it opens leads nowhere.
    if (!wish.hasLed) this.questions.set(answer, wish)
    return answer
  }

  /** What follows from an answer runs before the next task. */
  goOnWith(wish: Wish): void {
    this.answered = wish
    clearTimeout(this.answerEnds)
    this.answerEnds = setTimeout(() => (this.answered = undefined))
  }

  /** The user goes on to another page. */
  lead(wish = this.present): void {
    wish.step = ++this.steps
    wish.hasLed = true
    this.latest = wish
  }

  isPast({ step }: Wish): boolean {
    return step < this.steps
  }

  /** Whether an answer, or one of the pages on their way, may still lead the user on. */
  isAwaited(opening: Wish[]): boolean {
    return [...this.questions.values(), ...opening].some(({ step }) => step === this.steps)
  }
}

export const wishes = new Wishes()
