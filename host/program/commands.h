// What the program does. Each answers the exit status, and throws a Failure when it can't do its work.
#pragma once

#include "host/program/command_line.h"

int sign(const SigningRequest& request);
int verify(const VerifyingRequest& request);
int compare(const ComparingRequest& request);
int runScript(const ScriptRequest& request);
