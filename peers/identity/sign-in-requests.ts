/*
 * Answers the sign-in protocol at /identity, where a header names the operation and a JSON body
 * carries its fields. registerSignInRequests picks the SignIn method for that operation. A sign-in
 * by password takes two requests, or three when the password is temporary: begin hands out a
 * challenge, checkProof judges the answer, and replacePassword takes the new password. What one
 * step leaves for the next waits in memory in Attempts, which gives it back once and within five
 * minutes. Users, passwords, tokens and the record of guesses belong to the Identity that is
 * passed in.
 */
import type { FastifyInstance } from 'fastify';
import { randomUUID } from 'node:crypto';
import { RequestFailure } from '../failure.ts';
import type { Identity } from './identity.ts';
import { createChallenge, isProven } from './password-proof.ts';
import type { Challenge } from './password-proof.ts';
import { findPool } from './pools.ts';
import type { PoolName } from './pools.ts';
import { proofIdentity } from './user-directory.ts';
import type { User } from './user-directory.ts';

type Texts = Record<string, string>;

/**
 * One shape for the fields of every operation, so each handler picks out its own. None is optional
 * here because the schema below fills in whatever a request leaves out.
 */
interface SignInRequest {
  ClientId: string;
  AuthFlow: string;
  AuthParameters: Texts;
  ChallengeName: string;
  ChallengeResponses: Texts;
  Session: string;
  Username: string;
  ConfirmationCode: string;
  Password: string;
  AccessToken: string;
  PreviousPassword: string;
  ProposedPassword: string;
}

/**
 * Fastify applies these defaults while it validates: a missing object becomes {} and its named
 * members become ''. A body with nothing but an AuthFlow still reaches begin with USERNAME and
 * SRP_A as empty texts, so handlers test for '' and not for undefined. A new parameter has to be
 * named in the schema to get the same treatment.
 */
const text = { type: 'string', default: '' };
const texts = (...names: string[]) => ({
  type: 'object',
  default: {},
  properties: Object.fromEntries(names.map((name) => [name, text])),
});
const signInRequest = {
  type: 'object',
  properties: {
    ClientId: text,
    AuthFlow: text,
    AuthParameters: texts('USERNAME', 'SRP_A', 'REFRESH_TOKEN'),
    ChallengeName: text,
    ChallengeResponses: texts(
      'PASSWORD_CLAIM_SECRET_BLOCK',
      'PASSWORD_CLAIM_SIGNATURE',
      'TIMESTAMP',
      'NEW_PASSWORD',
    ),
    Session: text,
    Username: text,
    ConfirmationCode: text,
    Password: text,
    AccessToken: text,
    PreviousPassword: text,
    ProposedPassword: text,
  },
};

const ATTEMPT_MILLISECONDS = 5 * 60 * 1000;

/** The cloud identity service, as the provider's client library speaks to it. */
export function registerSignInRequests(server: FastifyInstance, identity: Identity): void {
  const signIn = new SignIn(identity);
  // Two of the operations each serve two steps. InitiateAuth starts a sign-in or renews tokens,
  // depending on AuthFlow; RespondToAuthChallenge takes a new password or a proof, depending on
  // ChallengeName.
  const operations: Record<string, (request: SignInRequest) => object | Promise<object>> = {
    InitiateAuth: (request) =>
      request.AuthFlow === 'REFRESH_TOKEN_AUTH' ? signIn.renew(request) : signIn.begin(request),
    RespondToAuthChallenge: (request) =>
      request.ChallengeName === 'NEW_PASSWORD_REQUIRED'
        ? signIn.replacePassword(request)
        : signIn.checkProof(request),
    ForgotPassword: (request) => signIn.sendCode(request),
    ConfirmForgotPassword: (request) => signIn.useCode(request),
    ChangePassword: (request) => signIn.changePassword(request),
  };

  // The plugin has a scope of its own, so the parser and the error handler below apply to
  // /identity alone and leave the server's other routes as they were.
  server.register(async (service) => {
    // Fastify refuses content types that it has no parser for, and the client library sends its
    // JSON under this one. The two 'error' arguments reject bodies that try to set __proto__ or a
    // constructor's prototype.
    service.addContentTypeParser(
      'application/x-amz-json-1.1',
      { parseAs: 'string' },
      service.getDefaultJsonParser('error', 'error'),
    );
    service.setErrorHandler<Error & { statusCode?: number; errorCode?: string }>(
      (error, _request, reply) => {
        // An error without a status was not raised on purpose as an answer, so it is logged and
        // becomes a 500.
        if (!error.statusCode) {
          console.error('identity', error);
        }
        return reply
          .status(error.statusCode ?? 500)
          .send({ __type: error.errorCode ?? 'InternalErrorException', message: error.message });
      },
    );
    service.post<{ Body: SignInRequest }>(
      '/identity',
      { schema: { body: signInRequest } },
      ({ headers, body }) => {
        // Only the part after the last dot counts: 'Service.InitiateAuth' gives 'InitiateAuth'. A
        // missing header becomes the text 'undefined', which the next check refuses.
        const name = String(headers['x-amz-target']).split('.').pop() ?? '';
        // A plain lookup would also find inherited members, such as 'toString', and call them with
        // the body.
        if (!Object.hasOwn(operations, name)) {
          throw new RequestFailure(400, 'UnknownOperationException', `"${name}" is not known here`);
        }
        return operations[name](body);
      },
    );
  });

  // Whoever is signed in asks here who that is.
  server.get('/identity/cup', ({ headers }) => {
    const { userName, name, email } = requireAnybody(identity, headers.authorization);
    return { Items: [{ userName, name, email }] };
  });
  // Checks the sender and answers with an empty object; the body is not read and nothing is
  // stored.
  server.post('/identity/cup', ({ headers }) => {
    requireAnybody(identity, headers.authorization);
    return {};
  });
}

/**
 * Accepts people of both pools. The designers' check may come back empty, and then the users'
 * check has the last word.
 */
function requireAnybody(identity: Identity, authorization: string | undefined): User {
  return (
    identity.findSender(authorization, 'designers') ??
    identity.requireSender(authorization, 'users')
  );
}

/** Takes users through the steps of a sign-in. */
class SignIn {
  private readonly identity: Identity;
  /**
   * Kept under the challenge's secret block, which the client sends back with its proof. The name
   * is kept as it was typed, because guesses are counted by it.
   */
  private readonly challenges = new Attempts<{ name: string; user: User; challenge: Challenge }>();
  /**
   * Users who proved a temporary password and still owe a new one, kept under the session id they
   * were given.
   */
  private readonly replacements = new Attempts<User>();

  constructor(identity: Identity) {
    this.identity = identity;
  }

  /**
   * First step: the client sends its public value SRP_A and gets the salt and the server's value,
   * so the password itself never travels. findOrPretend yields a user for whatever name is asked,
   * which lets the answer look alike for known and unknown names.
   */
  begin({ ClientId, AuthFlow, AuthParameters }: SignInRequest): object {
    if (AuthFlow !== 'USER_SRP_AUTH') {
      throw new RequestFailure(400, 'InvalidParameterException', `${AuthFlow} is not enabled`);
    }
    const name = AuthParameters['USERNAME'];
    const user = this.identity.findOrPretend(requirePool(ClientId), name);
    const challenge = createChallenge(AuthParameters['SRP_A'], user);
    if (!challenge) {
      throw new RequestFailure(400, 'InvalidParameterException', 'SRP_A proves nothing');
    }
    this.challenges.add(challenge.secretBlock, { name, user, challenge });
    return {
      ChallengeName: 'PASSWORD_VERIFIER',
      ChallengeParameters: {
        USERNAME: user.userName,
        USER_ID_FOR_SRP: user.userName,
        SALT: user.salt,
        SRP_B: challenge.serverValue,
        SECRET_BLOCK: challenge.secretBlock,
      },
    };
  }

  /**
   * Second step: compares the client's signature with the challenge that begin remembered. Ends in
   * tokens, or in a further challenge if the password is temporary.
   */
  async checkProof({ ChallengeResponses: answers }: SignInRequest): Promise<object> {
    // Taking the challenge removes it, so one challenge allows one try, right or wrong. The next
    // guess has to start again with begin.
    const attempt = this.challenges.take(answers['PASSWORD_CLAIM_SECRET_BLOCK']);
    const proof = {
      timestamp: answers['TIMESTAMP'],
      signature: answers['PASSWORD_CLAIM_SIGNATURE'],
    };
    if (!attempt) {
      throw refusal('Invalid session for the user.');
    }
    const { name, user, challenge } = attempt;
    // The wait comes before the proof is checked and the result is noted after it, so earlier
    // guesses at a name bear on the next one.
    await this.identity.guesses.slowDown(name);
    const isRight = isProven(proofIdentity(user.pool, user.userName), user, challenge, proof);
    this.identity.guesses.note(name, isRight);
    if (!isRight) {
      throw refusal();
    }
    if (!user.isTemporary) {
      return this.answerTokens(user);
    }
    const session = randomUUID();
    this.replacements.add(session, user);
    return {
      ChallengeName: 'NEW_PASSWORD_REQUIRED',
      Session: session,
      ChallengeParameters: {
        USER_ID_FOR_SRP: user.userName,
        requiredAttributes: '[]',
        userAttributes: JSON.stringify({ name: user.name, email: user.email }),
      },
    };
  }

  /**
   * Last step for a temporary password. The session id stands for the proof already given, so
   * neither the old password nor the name is asked for again.
   */
  replacePassword({ Session, ChallengeResponses: answers }: SignInRequest): object {
    const user = this.replacements.take(Session);
    if (!user) {
      throw refusal('Invalid session for the user.');
    }
    requireGoodPassword(answers['NEW_PASSWORD']);
    this.identity.setPassword(user, answers['NEW_PASSWORD']);
    return this.answerTokens(user);
  }

  renew({ ClientId, AuthParameters }: SignInRequest): object {
    const owner = this.identity.tokens.ownerOfRefreshToken(AuthParameters['REFRESH_TOKEN']);
    const user = owner && this.identity.users.find(owner.pool, owner.userName);
    // The pool of the token must be that of the calling client: a designer's refresh token sent
    // with the users' ClientId is refused. An unknown ClientId finds no pool and fails here as
    // well.
    if (!user || user.pool !== findPool(ClientId)) {
      throw refusal('Invalid Refresh Token');
    }
    return {
      AuthenticationResult: this.identity.tokens.renew(user, AuthParameters['REFRESH_TOKEN']),
    };
  }

  /** The terminal is the user's mailbox. The answer is the same for names that nobody has. */
  sendCode({ ClientId, Username }: SignInRequest): object {
    if (!Username) {
      throw new RequestFailure(400, 'InvalidParameterException', 'The username is missing');
    }
    const user = this.identity.users.find(requirePool(ClientId), Username);
    if (user) {
      const code = this.identity.users.createCode(user);
      console.log(`\nTo ${user.email}: ${code} is your code for a new password.`);
    }
    return { CodeDeliveryDetails: { DeliveryMedium: 'EMAIL', Destination: '***' } };
  }

  useCode({ ClientId, Username, ConfirmationCode, Password }: SignInRequest): object {
    const user = this.identity.users.find(requirePool(ClientId), Username);
    // Comes before hasCode, which counts each look against the five that a code allows. A password
    // that is too weak therefore costs no attempt.
    requireGoodPassword(Password);
    // An unknown name and a wrong code get the same answer.
    if (!user || !this.identity.users.hasCode(user, ConfirmationCode)) {
      throw new RequestFailure(
        400,
        'CodeMismatchException',
        'Invalid verification code provided, please try again.',
      );
    }
    this.identity.setPassword(user, Password);
    return {};
  }

  changePassword({ AccessToken, PreviousPassword, ProposedPassword }: SignInRequest): object {
    const owner = this.identity.tokens.ownerOf(AccessToken, 'access');
    const user = owner && this.identity.users.find(owner.pool, owner.userName);
    // The access token alone is not enough; the previous password must match too.
    if (!user || !this.identity.users.hasPassword(user, PreviousPassword)) {
      throw refusal();
    }
    requireGoodPassword(ProposedPassword);
    this.identity.setPassword(user, ProposedPassword, { keptToken: AccessToken });
    return {};
  }

  private answerTokens(user: User): object {
    return { AuthenticationResult: this.identity.tokens.issue(user), ChallengeParameters: {} };
  }
}

/** What was begun and is finished by a later request: once, and soon. */
class Attempts<Attempt> {
  private readonly begun = new Map<string, { attempt: Attempt; endsAt: number }>();

  add(key: string, attempt: Attempt): void {
    // Attempts that nobody finishes would otherwise pile up, so each new one clears out those
    // whose time is over.
    for (const [old, { endsAt }] of this.begun) {
      if (endsAt < Date.now()) {
        this.begun.delete(old);
      }
    }
    this.begun.set(key, { attempt, endsAt: Date.now() + ATTEMPT_MILLISECONDS });
  }

  /**
   * Deletes the entry even when it came too late. One added at 12:00:00 is given back until just
   * before 12:05:00, and a second call with the same key finds nothing.
   */
  take(key: string): Attempt | undefined {
    const found = this.begun.get(key);
    this.begun.delete(key);
    return found && found.endsAt > Date.now() ? found.attempt : undefined;
  }
}

/**
 * Turns the client id into its pool, or ends the request with a 400 when no pool has that id.
 */
function requirePool(clientId: string): PoolName {
  const pool = findPool(clientId);
  if (!pool) {
    throw new RequestFailure(
      400,
      'ResourceNotFoundException',
      `User pool client ${clientId} does not exist.`,
    );
  }
  return pool;
}

/**
 * Only builds the failure; callers throw it. The default message does not tell whether the name or
 * the password was wrong.
 */
function refusal(message = 'Incorrect username or password.'): RequestFailure {
  return new RequestFailure(400, 'NotAuthorizedException', message);
}

/**
 * Needs eight characters and one of each kind. 'Workshop-1' passes with its 1, W, small letters
 * and hyphen; 'workshop-1' fails for want of a capital. Letters count only from A to Z, and a
 * space counts as a sign.
 */
function requireGoodPassword(password: string): void {
  const kinds = [/[0-9]/, /[A-Z]/, /[a-z]/, /[ "\\@!#$%^&*()_+\-=[\]{};':|,.<>/?]/];
  if (password.length < 8 || !kinds.every((kind) => kind.test(password))) {
    throw new RequestFailure(
      400,
      'InvalidPasswordException',
      'Password did not conform with policy: 8 characters, with a digit, a capital letter, a small one and a sign',
    );
  }
}
