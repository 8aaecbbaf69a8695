import { runNext } from './run-next'

/** A tap and everything that follows from it. Stale once the user has opened a page, used another control, typed or gone back. */
export interface Interaction {
  /** `Interactions.navigationCount` at the tap, or after the last page that it has opened. */
  navigationCount: number
  /** `Interactions.otherActionCount` at the tap; `Infinity` if other taps and typing don't make it stale. */
  otherActionCount: number
  hasNavigated?: boolean
}

const neverStale = { otherActionCount: Infinity, hasNavigated: true }

/** The page didn't open, because the user had gone on to something else. */
export class NavigationCancelled extends Error {}

/** Knows to which tap a response belongs, so that a late response opens nothing over what the user does now. */
class Interactions {
  /** Requests in flight whose response may open a page. */
  private pendingRequests = new Map<() => void, Interaction>()
  private navigationCount = 0
  /** How often the user has used another control, typed or pressed the back key. */
  private otherActionCount = 0
  private lastControl?: unknown
  private latest: Interaction = { navigationCount: 0, ...neverStale }
  /** The interaction whose response is being handled now. */
  private resumed?: Interaction

  /** The interaction to which the running code belongs. */
  get current(): Interaction {
    return this.resumed ?? this.latest
  }

  /** Called at every tap and key press. The same control again, or none, doesn't make earlier interactions stale. */
  begin(control = this.lastControl): void {
    if (control !== this.lastControl) this.otherActionCount++
    this.lastControl = control
    this.latest = { navigationCount: this.navigationCount, otherActionCount: this.otherActionCount }
    this.resumed = undefined
  }

  /** Called when the user types or presses the back key. */
  noteOtherAction(): void {
    this.otherActionCount++
    this.begin()
  }

  /** From now on other taps and typing don't make the current interaction stale. Called for a submit and after a login. */
  allowOtherTaps(): void {
    this.current.otherActionCount = Infinity
  }

  /** For code that no tap has started, such as a timer. */
  beginWithoutTap(): void {
    this.resume({ navigationCount: this.navigationCount, ...neverStale })
  }

  /**
   * Keeps the code after a response in the interaction that waits for it: it opens a page or popup only if the interaction isn't stale. Use
   * it also to wait for a request that other code has started.
   */
  track<Answer extends Promise<unknown> | undefined>(request: Answer): Answer {
    return request?.finally(this.beginRequest()) as Answer
  }

  private beginRequest(): () => void {
    const interaction = this.current
    const endRequest = () => {
      this.pendingRequests.delete(endRequest)
      this.resume(interaction)
    }
    // What a page requests while it opens leads to no other page.
    if (!interaction.hasNavigated) this.pendingRequests.set(endRequest, interaction)
    return endRequest
  }

  /** The code after a response runs before the next task: until then the interaction is the current one. */
  resume(interaction: Interaction): void {
    this.resumed = interaction
    runNext(() => (this.resumed = undefined))
  }

  /** Called when another page opens or a page closes. */
  noteNavigation(interaction = this.current): void {
    Object.assign(interaction, { navigationCount: ++this.navigationCount, ...neverStale })
    this.latest = interaction
  }

  isStale({ navigationCount, otherActionCount } = this.current): boolean {
    return navigationCount < this.navigationCount || otherActionCount < this.otherActionCount
  }

  /** Whether a request in flight, or one of the pages that are opening, may still take the user to another page. */
  hasPending(opening: Interaction[]): boolean {
    return [...this.pendingRequests.values(), ...opening].some(({ navigationCount }) => navigationCount === this.navigationCount)
  }
}

export const interactions = new Interactions()
