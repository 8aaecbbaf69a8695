/** What a tap leads to, with all that is asked on the way; past as soon as the user has turned to something else. */
export interface Interaction {
  /** So many steps had been taken when it last led him on. */
  step: number
  /** So often he had turned to another control by then; `Infinity`: on its page he may do so, it counts all the same. */
  turn: number
  hasNavigated?: boolean
}

const free = { turn: Infinity, hasNavigated: true }

/** A page did not open: whoever has asked for it has gone on by now. */
export class NavigationCancelled extends Error {}

/** Which tap has led where, so that a late answer opens nothing over what somebody has gone on to since. */
class Interactions {
  /** Answers on their way that may lead to a page. */
  private questions = new Map<() => void, Interaction>()
  /** How often the user has gone on to another page. */
  private steps = 0
  /** How often he has turned to another control, typed or pressed the back key. */
  private turns = 0
  private control?: unknown
  private latest: Interaction = { step: 0, ...free }
  /** While the code runs that waited for an answer: what had asked for it. */
  private answered?: Interaction
  private answerEnds?: ReturnType<typeof setTimeout>

  /** What the code that runs now works for. */
  get present(): Interaction {
    return this.answered ?? this.latest
  }

  /** The user has tapped or pressed something; the same control again, or none, leaves open what he waits for. */
  begin(control = this.control): void {
    if (control !== this.control) this.turns++
    this.control = control
    this.latest = { step: this.steps, turn: this.turns }
    this.answered = undefined
  }

  /** He types, or presses the back key. */
  noteOther(): void {
    this.turns++
    this.begin()
  }

  /** What follows comes whatever he touches on this page: he has sent something, or a page has opened. */
  allowOtherTaps(): void {
    this.present.turn = Infinity
  }

  /** What follows no tap has asked for. */
  beginByItself(): void {
    this.resume({ step: this.steps, ...free })
  }

  /**
   * Waits for an answer, which leads nobody on who has gone on meanwhile: what follows from it may open a page or a popup only as long
   * as he has not turned to something else. So also waits whoever needs what somebody else has asked.
   */
  track<Answer extends Promise<unknown> | undefined>(answer: Answer): Answer {
    return answer?.finally(this.question()) as Answer
  }

  private question(): () => void {
    const interaction = this.present
    const answer = () => {
      this.questions.delete(answer)
      this.resume(interaction)
    }
    // What a page asks as it opens leads nowhere.
    if (!interaction.hasNavigated) this.questions.set(answer, interaction)
    return answer
  }

  /** What follows from an answer runs before the next task. */
  resume(interaction: Interaction): void {
    this.answered = interaction
    clearTimeout(this.answerEnds)
    this.answerEnds = setTimeout(() => (this.answered = undefined))
  }

  /** The user goes on to another page. */
  noteNavigation(interaction = this.present): void {
    Object.assign(interaction, { step: ++this.steps, ...free })
    this.latest = interaction
  }

  isStale({ step, turn } = this.present): boolean {
    return step < this.steps || turn < this.turns
  }

  /** Whether an answer, or one of the pages on their way, may still lead the user on. */
  isAwaited(opening: Interaction[]): boolean {
    return [...this.questions.values(), ...opening].some(({ step }) => step === this.steps)
  }
}

export const interactions = new Interactions()
