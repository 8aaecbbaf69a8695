/** What a tap leads to, with all that is asked on the way; past as soon as the user has turned to something else. */
export interface Interaction {
  /** So many steps had been taken when it last led him on. */
  navigationCount: number
  /** So often he had turned to another control by then; `Infinity`: on its page he may do so, it counts all the same. */
  otherActionCount: number
  hasNavigated?: boolean
}

const free = { otherActionCount: Infinity, hasNavigated: true }

/** A page did not open: whoever has asked for it has gone on by now. */
export class NavigationCancelled extends Error {}

/** Which tap has led where, so that a late answer opens nothing over what somebody has gone on to since. */
class Interactions {
  /** Answers on their way that may lead to a page. */
  private pendingRequests = new Map<() => void, Interaction>()
  /** How often the user has gone on to another page. */
  private navigationCount = 0
  /** How often he has turned to another control, typed or pressed the back key. */
  private otherActionCount = 0
  private lastControl?: unknown
  private latest: Interaction = { navigationCount: 0, ...free }
  /** While the code runs that waited for an answer: what had asked for it. */
  private resumed?: Interaction
  private resumedTimer?: ReturnType<typeof setTimeout>

  /** What the code that runs now works for. */
  get current(): Interaction {
    return this.resumed ?? this.latest
  }

  /** The user has tapped or pressed something; the same control again, or none, leaves open what he waits for. */
  begin(control = this.lastControl): void {
    if (control !== this.lastControl) this.otherActionCount++
    this.lastControl = control
    this.latest = { navigationCount: this.navigationCount, otherActionCount: this.otherActionCount }
    this.resumed = undefined
  }

  /** He types, or presses the back key. */
  noteOtherAction(): void {
    this.otherActionCount++
    this.begin()
  }

  /** What follows comes whatever he touches on this page: he has sent something, or a page has opened. */
  allowOtherTaps(): void {
    this.current.otherActionCount = Infinity
  }

  /** What follows no tap has asked for. */
  beginWithoutTap(): void {
    this.resume({ navigationCount: this.navigationCount, ...free })
  }

  /**
   * Waits for an answer, which leads nobody on who has gone on meanwhile: what follows from it may open a page or a popup only as long
   * as he has not turned to something else. So also waits whoever needs what somebody else has asked.
   */
  track<Answer extends Promise<unknown> | undefined>(answer: Answer): Answer {
    return answer?.finally(this.beginRequest()) as Answer
  }

  private beginRequest(): () => void {
    const interaction = this.current
    const endRequest = () => {
      this.pendingRequests.delete(endRequest)
      this.resume(interaction)
    }
    // What a page asks as it opens leads nowhere.
    if (!interaction.hasNavigated) this.pendingRequests.set(endRequest, interaction)
    return endRequest
  }

  /** What follows from an answer runs before the next task. */
  resume(interaction: Interaction): void {
    this.resumed = interaction
    clearTimeout(this.resumedTimer)
    this.resumedTimer = setTimeout(() => (this.resumed = undefined))
  }

  /** The user goes on to another page. */
  noteNavigation(interaction = this.current): void {
    Object.assign(interaction, { navigationCount: ++this.navigationCount, ...free })
    this.latest = interaction
  }

  isStale({ navigationCount, otherActionCount } = this.current): boolean {
    return navigationCount < this.navigationCount || otherActionCount < this.otherActionCount
  }

  /** Whether an answer, or one of the pages on their way, may still lead the user on. */
  hasPending(opening: Interaction[]): boolean {
    return [...this.pendingRequests.values(), ...opening].some(({ navigationCount }) => navigationCount === this.navigationCount)
  }
}

export const interactions = new Interactions()
